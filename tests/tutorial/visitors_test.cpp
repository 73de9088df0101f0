// What lessons bring to the island later: islands for sale, Fergal Clover, and what to do with old treasures.
#include <gtest/gtest.h>
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_type.h"
#include "merge/basic_actions.h"
#include "merge/board_manipulator.h"
#include "support/opened_game.h"
#include "tutorial/progress.h"
#include "tutorial/tutorial.h"
#include "views/hint_arrow.h"
#include "world/islands_for_sale.h"
#include "world/leprechaun.h"

namespace {
struct LaterLessons : testing::Test {
    static BoardController& Board() { return *BoardService::Current()->FirstBoard(); }
    void Begin(int lesson) {  // all others are done
        OpenGame();
        auto& done = Saved<TutorialSaveComponent>()->Complete.emplace();
        for (const int id : TutorialScript::Ids())
            if (id != lesson) done.push_back(id);
        done.push_back(1);
        Saved<TutorialSaveComponent>()->Started.emplace();
        TutorialProgressService::SetManager(New<TutorialDataManager>());
        if (!Board().GetComponent<TutorialLogicComponent>()) Board().Add<TutorialLogicComponent>();
        Board().GetComponent<TutorialLogicComponent>()->Run();
    }
    static void Wait(double seconds) {
        for (int i = 0; i < std::lround(seconds * 60); ++i) Frame::Step(1 / 60.0);
    }
    static bool IsDone(int lesson) { return TutorialDataManager::Current()->IsCompeted(lesson); }
};
}  // namespace

TEST_F(LaterLessons, OfferWhatIsEarned) {
    Begin(-3);
    Wait(3);
    const auto islands = Board().GetComponent<IslandsForSale>();
    EXPECT_EQ(islands->GetState(0), IslandState::Fog);
    EXPECT_EQ(islands->GetState(1), IslandState::Offered) << "the first merge is done";
    EXPECT_EQ(islands->GetState(2), IslandState::Fog);
}

TEST_F(LaterLessons, IntroduceFergalOnce) {
    Begin(19);
    Wait(1);
    EXPECT_TRUE(Board().GetComponent<BoardManipulatorComponent>()->Locker()->IsLocked());
    Wait(3);
    const auto fergal =
        Board().BoardLogic()->GetComponent<CustomTouchableBoardObjectLogicComponent>()->GetView<LeprechaunView>();
    EXPECT_TRUE(fergal->IsShowed());
    EXPECT_TRUE(UIService::Current()->IsShown("QuestStartWindow"));
    EXPECT_TRUE(IsDone(19));
    EXPECT_FALSE(Board().GetComponent<BoardManipulatorComponent>()->Locker()->IsLocked());
}

TEST_F(LaterLessons, PointAtTreasuresOfAPastSeason) {
    Begin(20);
    Wait(1);
    EXPECT_FALSE(TutorialDataManager::Current()->IsStarted(20));
    const auto at = Board().BoardLogic()->EmptyCellsFinder()->FindNear({22, 14, 1}, 1).at(0);
    Board().ActionExecutor()->AddAction(New<CreatePieceAtAction>(PieceType::Parse("SN_B1"), at));
    Wait(3);
    const auto treasure = Board().BoardLogic()->GetPieceAt(at);
    ASSERT_TRUE(treasure);
    EXPECT_TRUE(HintArrowView::Of(*treasure));
    Board().Events().Raise(PieceBubbleOpened{treasure});
    Wait(1);
    EXPECT_TRUE(IsDone(20));
}
