// Helping hands, in the running game.
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "economy/currency_helper.h"
#include "engine/app/moment.h"
#include "pictures/island.h"
#include "profile/matches_counter.h"
#include "quests/quests_data_manager.h"
#include "render/piece_board_element_view.h"
#include "tutorial/hints/task_hints.h"
#include "tutorial/progress.h"
#include "tutorial/tutorial.h"

namespace {
BoardController& Board() { return *BoardService::Current()->FirstBoard(); }
void Find(const char* quest) {
    const auto quests = GameData<QuestsDataManager>();
    quests->StartQuests({quest});
    Moment::Frames(60);
    quests->GetActiveQuestById(quest)->FirstTask()->Hint();
    Moment::Frames(130);
}

const Moment piece("find-piece", [] {  // as a quest's card shows it
    Moment::Show("main");
    Find("38_CreatePiece_C3");
});
const Moment fog("find-fog", [] {
    OpenIsland();
    Moment::Frames(120);
    Find("2_ClearFog");
});
const Moment locked_fog("find-locked-fog", [] {
    OpenIsland();
    Moment::Frames(120);
    Find("501_ClearFog_3");
});
const Moment button("find-button", [] {
    Moment::Show("main");
    Find("16_CompleteOrder");
});
const Moment lamplight("find-lamplight", [] {
    Moment::Show("main");
    TaskHints::ShowLamplight();
    Moment::Frames(130);
});
const Moment merge("merge-hint", [] {  // three would merge, five would be better
    Moment::Show("main");
    MatchesCounterService::Current()->Effectiveness = 0;
    const PiecesAt pieces{{"A2", {{20, 15, 1}, {21, 15, 1}, {23, 16, 1}}}};
    PutPieces(pieces);
    const auto held = Board().BoardLogic()->GetPieceAt({23, 16, 1})->ActorView();
    const auto over = Board().BoardDef()->GetPiecePosition(21, 15).Flat();
    held->OnDragStart({23, 16, 1}, over);
    held->Where()->SetPosition(over);
    held->OnDrag({21, 15, 1}, over);
    Moment::Frames(30);
});
const Moment drag("drag-hint", [] {  // where a finest house belongs
    OpenIsland({"Fog 1_1", "Fog 2_1"},
               {{"NPC_A", {{19, 13, 1}}}, {"AMFake", {{23, 14, 1}}}, {"A8", {{20, 15, 1}}}, {"A3", {{21, 12, 1}}}});
    Moment::Frames(120);
    const auto held = Board().BoardLogic()->GetPieceAt({20, 15, 1})->ActorView();
    const auto over = Board().BoardDef()->GetPiecePosition(22, 16).Flat();
    held->OnDragStart({20, 15, 1}, over);
    held->Where()->SetPosition(over);
    held->OnDrag({22, 16, 1}, over);
    Moment::Frames(30);
});

// ---- lessons about one drag, or one piece: only this one is still to come

void Teach(int lesson, float seconds = 5) {
    auto& done = Saved<TutorialSaveComponent>()->Complete.emplace();
    for (int step = -4; step <= 24; ++step)
        if (step != lesson) done.push_back(step);
    TutorialProgressService::SetManager(New<TutorialDataManager>());
    if (!Board().GetComponent<TutorialLogicComponent>()) Board().Add<TutorialLogicComponent>();
    Board().GetComponent<TutorialLogicComponent>()->Run();
    Moment::Frames(static_cast<int>(seconds * 60));
}
const std::vector<std::string> kFogs{"Fog 1_1", "Fog 2_1", "Fog 3_1", "Fog 4_1",
                                     "Fog 5_1", "Fog 6_1", "Fog 7_1", "Fog 402"};
const PiecesAt kAround{{"NPC_A", {{19, 13, 1}}},
                       {"PR_C4", {{21, 13, 1}, {22, 11, 1}}},
                       {"A3", {{24, 12, 1}, {25, 9, 1}}},
                       {"OB2_A", {{27, 6, 1}, {31, 10, 1}}},
                       {"PR_A1", {{17, 10, 1}, {27, 9, 1}}},
                       {"OB3_A", {{17, 7, 1}}}};
void Open(PiecesAt pieces) {
    pieces.insert(pieces.end(), kAround.begin(), kAround.end());
    OpenIsland(kFogs, pieces);
    Moment::Frames(60);
}

const Moment five("lesson-five", [] {
    Open({{"A1", {{29, 7, 1}, {28, 8, 1}, {29, 8, 1}, {30, 8, 1}, {29, 9, 1}}}});
    Teach(9, 14);
});
const Moment splinters("lesson-orb", [] {
    Open({{"Boost_CR3", {{18, 9, 1}, {19, 9, 1}, {20, 8, 1}}}, {"A4", {{19, 10, 1}, {20, 10, 1}}}});
    Teach(12);
});
const Moment orb("lesson-orb-used", [] {
    Open({{"Boost_CR", {{19, 9, 1}}}, {"A4", {{19, 10, 1}, {20, 10, 1}}}});
    Teach(12);
});
const Moment helper("lesson-helper", [] {
    Open({{"Boost_WR", {{16, 8, 1}}}, {"B7Fake", {{16, 9, 1}}}});
    Teach(15);
});
const Moment mine("lesson-mine", [] {
    Open({{"MN_A", {{14, 13, 1}}}});
    Teach(13);
});
const Moment plinth("lesson-plinth", [] {
    Open({{"AMFake", {{24, 14, 1}}}, {"A8", {{21, 15, 1}}}});
    GameData<QuestsDataManager>()->StartQuests({"9_CreatePiece_PR_C5"});
    Teach(17);
});
const Moment site("lesson-site", [] {
    Open({{"A3Fake", {{22, 14, 1}}}});
    Teach(24);
});
const Moment fallow("lesson-fallow", [] {
    Open({{"OB_PR_C", {{22, 14, 1}}}});
    Teach(21);
});
}  // namespace
