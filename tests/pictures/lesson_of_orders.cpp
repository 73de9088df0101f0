// The lesson of the first order, by itself.
#include "board/board_controller.h"
#include "engine/app/moment.h"
#include "pictures/island.h"
#include "quests/quests_data_manager.h"
#include "tutorial/progress.h"
#include "tutorial/tutorial.h"

namespace {
void Teach(int lesson, const std::string& quest) {
    auto& done = Saved<TutorialSaveComponent>()->Complete.emplace();
    for (const int id : TutorialScript::Ids())
        if (id != lesson) done.push_back(id);
    TutorialProgressService::SetManager(New<TutorialDataManager>());
    GameData<QuestsDataManager>()->StartQuests({quest});
    auto& board = *BoardService::Current()->FirstBoard();
    if (!board.GetComponent<TutorialLogicComponent>()) board.Add<TutorialLogicComponent>();
    board.GetComponent<TutorialLogicComponent>()->Run();
    Moment::Frames(240);
}
const Moment order("lesson-order", [] {
    OpenIsland({"Fog 1_1", "Fog 2_1"},
               {{"NPC_A", {{20, 15, 1}}}, {"PR_C4", {{18, 13, 1}}}, {"PR_C5", {{19, 12, 1}, {21, 13, 1}}}},
               {"RC_I,3000100,0,0,0,0,0"});
    Moment::Frames(60);
    Teach(6, "65_CompleteOrder");
});
}  // namespace
