// Lessons that lead to windows of the main screen.
#include <gtest/gtest.h>
#include "board/board_actions.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_type.h"
#include "economy/currency_helper.h"
#include "merge/basic_actions.h"
#include "quests/quests_data_manager.h"
#include "support/opened_game.h"
#include "tutorial/progress.h"
#include "tutorial/tutorial.h"
#include "views/hint_arrow.h"

namespace {
struct WindowLessons : testing::Test {
    // All others are done, and these quests are open.
    void Begin(int lesson, const std::string& quest, const std::shared_ptr<UserProfile>& profile = PlayedIsland()) {
        OpenGame(profile);
        auto& done = Saved<TutorialSaveComponent>()->Complete.emplace();
        for (const int id : TutorialScript::Ids())
            if (id != lesson) done.push_back(id);
        Saved<TutorialSaveComponent>()->Started.emplace();
        TutorialProgressService::SetManager(New<TutorialDataManager>());
        GameData<QuestsDataManager>()->StartQuests({quest});
        auto& board = *BoardService::Current()->FirstBoard();
        if (!board.GetComponent<TutorialLogicComponent>()) board.Add<TutorialLogicComponent>();
        board.GetComponent<TutorialLogicComponent>()->Run();
        Wait(2);
        EXPECT_TRUE(TutorialDataManager::Current()->IsStarted(lesson));
    }
    static void Wait(double seconds) {
        for (int i = 0; i < std::lround(seconds * 60); ++i) Frame::Step(1 / 60.0);
    }
    static void Visit(const char* window) {
        UIService::Current()->ShowWindow(window);
        Wait(1);
        UIService::Current()->CloseWindow(window);
        Wait(2);
    }
    static bool IsDone(int lesson) { return TutorialDataManager::Current()->IsCompeted(lesson); }
    static bool IsLocked() {
        return BoardService::Current()->FirstBoard()->BoardLogic()->IsLockedCell(BoardPosition{23, 12, 1});
    }
};

TEST_F(WindowLessons, TheListOfTheDayLetsGoOnceItWasRead) {
    Begin(14, "92_CreatePiece_NPC_C4");
    EXPECT_TRUE(IsLocked());
    Visit("DailyQuestWindow");
    EXPECT_FALSE(IsLocked());
    EXPECT_FALSE(IsDone(14)) << "until a reward is taken";
    const auto today = GameData<QuestsDataManager>()->DailyQuest();
    const auto task = today->ActiveTasks().front();
    task->State = QuestState::Completed;
    task->SetClaimedState();
    Wait(1);
    EXPECT_TRUE(IsDone(14));
}

TEST_F(WindowLessons, TheMarketEndsWithTheFirstPurchase) {
    Begin(8, "21_OpenChest");
    Visit("QuestWindow");
    EXPECT_FALSE(IsDone(8));
    BoardService::Current()->FirstBoard()->Events().Raise(MarketItemPurchased{});
    Visit("MessageWindow");
    EXPECT_TRUE(IsDone(8));
}

// Arrows hang over the strawberries until there are enough of them, and come back after a tap.
TEST_F(WindowLessons, TheFirstOrderPointsAtItsFruit) {
    Begin(6, "65_CompleteOrder", nullptr);
    auto& board = *BoardService::Current()->FirstBoard();
    const auto cells = board.BoardLogic()->EmptyCellsFinder()->FindNear({20, 13, 1}, 2);
    for (const auto& at : cells) board.ActionExecutor()->AddAction(New<CreatePieceAtAction>(PieceType::PR_C5, at));
    Wait(2);
    const auto points = [&](BoardPosition at) {
        const auto piece = board.BoardLogic()->GetPieceAt(at);
        return piece && HintArrowView::Of(*piece);
    };
    EXPECT_TRUE(points(cells[0]) && points(cells[1]));
    CurrencyHelper::Grant({{"PR_C5", 3}});
    Wait(1);
    EXPECT_FALSE(points(cells[0]) || points(cells[1]));
    EXPECT_FALSE(IsDone(6));
}
}  // namespace
