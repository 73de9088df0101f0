// Moments for screenshots: hints that show the player where to tap or drop something.
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "engine/app/moment.h"
#include "pictures/island.h"
#include "pieces/match_definition.h"
#include "profile/matches_counter.h"
#include "quests/quests_data_manager.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "tutorial/hints/task_hints.h"
#include "ui/message.h"
#include "views/cell_hints.h"
#include "world/buildings/parts.h"

namespace {
BoardController& Board() { return *BoardService::Current()->FirstBoard(); }
void Find(const char* quest) {
    const auto quests = GameData<QuestsDataManager>();
    quests->StartQuests({quest});
    Moment::Frames(60);
    quests->GetActiveQuestById(quest)->FirstTask()->Hint();
    Moment::Frames(130);
}

// The hints that a quest gives when the player taps the button in its window.
const Moment piece("find-piece", [] {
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
const Moment dear("lamplight-missing", [] {
    Moment::Show("main");
    Message::TellNeedCurrency(Currency::Mana, 4);
    Moment::Frames(60);
});
// The player could merge three pieces. The hint says that five would be better.
const Moment merge("merge-hint", [] {
    Moment::Show("main");
    MatchesCounterService::Current()->Effectiveness = 0;
    const PiecesAt pieces{{"A2", {{20, 15, 1}, {21, 15, 1}, {23, 16, 1}}}};
    PutPieces(pieces);
    const auto held = Board().BoardLogic()->GetPieceAt({23, 16, 1})->ActorView();
    const auto over = Board().BoardDef()->GetPiecePosition(21, 15).Flat();
    held->OnDragStart({23, 16, 1}, over);
    held->Owner()->SetPosition(over);
    held->OnDrag({21, 15, 1}, over);
    Moment::Frames(30);
});
// While the player drags the highest house, the plinth that needs the house is highlighted.
const Moment drag("drag-hint", [] {
    OpenIsland({"Fog 1_1", "Fog 2_1"},
               {{"NPC_A", {{19, 13, 1}}}, {"AMFake", {{23, 14, 1}}}, {"A8", {{20, 15, 1}}}, {"A3", {{21, 12, 1}}}});
    Moment::Frames(120);
    const auto held = Board().BoardLogic()->GetPieceAt({20, 15, 1})->ActorView();
    const auto over = Board().BoardDef()->GetPiecePosition(22, 16).Flat();
    held->OnDragStart({20, 15, 1}, over);
    held->Owner()->SetPosition(over);
    held->OnDrag({22, 16, 1}, over);
    Moment::Frames(30);
});
// Highlights the places where a large building could be merged from its parts. No piece of the game is made like this,
// so the moment has its own merge table.
const Moment places("drag-parts", [] {
    OpenIsland({"Fog 1_1", "Fog 2_1"}, {{"NPC_A", {{19, 13, 1}}}});
    auto& logic = *Board().BoardLogic();
    const auto table = std::make_shared<MatchDefinitionComponent::Table>();
    (*table)[PieceType::A8] = {PieceType::AM, -1, 4, false, {}};
    (*table)[PieceType::AM] = {-1, PieceType::A8, -1, false, {{1, 1}, {1, 1}}};
    logic.Remove<MatchDefinitionComponent>();
    logic.RegisterComponent(New<MatchDefinitionComponent>(table));
    for (const BoardPosition at : {BoardPosition{20, 15, 1}, {21, 14, 1}, {24, 13, 1}, {22, 16, 1}}) {
        const auto part = PartPieceBuilder().Build(PieceType::A8, Board());
        if (logic.AddPieceToBoard(at.X, at.Y, part)) Board().GetComponent<BoardRenderer>()->CreatePieceAt(*part, at);
    }
    Moment::Frames(120);
    logic.GetComponent<CellHintsComponent>()->OnDragStart({22, 16, 1}, PieceType::A8);
    Moment::Frames(30);
});
}  // namespace
