// Plays the tutorial as new players do: they follow it or do anything else, and may leave at any moment.
#include "support/lessons.h"
#include <gtest/gtest.h>
#include <cstdlib>
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "engine/app/application.h"
#include "engine/system/time.h"
#include "fields/fogs_data_manager.h"
#include "robot/player.h"
#include "robot/soak.h"
#include "tutorial/conditions.h"
#include "tutorial/progress.h"
#include "tutorial/tutorial.h"

namespace {
struct Lessons : testing::Test {
    Lessons() {
        TutorialDataManager::IsEnabled = true;
        DeviceClock::Hold(DateTime::Of(2026, 5, 1, 8));
        BeginGame(nullptr);
        RunUntilOpen(true);
    }
    ~Lessons() override {
        TutorialDataManager::IsEnabled = false;
        DeviceClock::Release();
    }
    static void Listen(Player& player) {
        if (std::getenv("PLAYER_TALKS")) player.OnAct = [](const std::string& what) { std::puts(what.c_str()); };
    }
    static bool Done(int step) { return TutorialDataManager::Current()->IsCompeted(step); }
};

TEST_F(Lessons, LeadANewPlayerToTheFirstTwoBuilders) {
    Player player;
    Listen(player);
    for (int minute = 0; minute < 10 && !Done(5); ++minute) player.Play(60);
    EXPECT_EQ(player.Stuck(), "");
    for (int step = 1; step <= 5; ++step) EXPECT_TRUE(Done(step)) << step << player.Worries();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::WorkerLimit), 2);
    EXPECT_TRUE(GameData<FogsDataManager>()->IsFogCleared("Fog 1_1"));
    EXPECT_FALSE(ProfileService::Current()->ReadOnly());
}

// The player also drags and taps at random, and sometimes quits the game. Long runs (`./test --soak`) go on until the
// lesson about merging five.
using LessonsSoak = Lessons;
TEST_F(LessonsSoak, CanBeFinishedDespiteRandomTouchesAndRestarts) {
    Soak beginners("beginners", 20);
    const std::vector<int> lessons = beginners.IsLong() ? std::vector{2, 3, 4, 5, 7, 8, 9} : std::vector{2, 3};
    const auto learned = [&] { return std::ranges::all_of(lessons, Done); };
    while (beginners.Next()) {
        Application::OnQuit();
        EndGame();
        DeviceClock::Hold(DateTime::Of(2026, 5, 1, 8));
        const int seed = beginners.Seed();
        Random::Shared() = Random(seed);
        BeginGame(nullptr);
        RunUntilOpen(true);
        Random draw(seed);
        Player player;
        Listen(player);
        for (int turn = 0; turn < 60 * std::ssize(lessons) && !learned(); ++turn) {
            player.Play(draw.Below(8));
            player.Fumble(draw);
            if (draw.Below(12) == 0) player.Leave(draw.Below(100));
        }
        for (int i = 0; i < 60 && !learned(); ++i) player.Play(20);
        EXPECT_EQ(player.Stuck(), "");
        for (const int lesson : lessons) EXPECT_TRUE(Done(lesson)) << lesson << player.Standing() << player.Worries();
    }
}

// Whatever the player does instead of following a lesson, the island must soon be unlocked again.
TEST(LessonIslands, AreUnlockedSoonEvenIfThePlayerIgnoresTheLesson) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 8));
    for (const int lesson : {8, 9, 12, 14, 15}) {
        SCOPED_TRACE(lesson);
        LessonIsland::Of(lesson).Open();
        Random draw(lesson);
        Player player;
        if (std::getenv("PLAYER_TALKS")) player.OnAct = [](const std::string& what) { std::puts(what.c_str()); };
        for (int i = 0; i < 150; ++i) player.Fumble(draw);
        player.Play(60);
        const auto& board = *BoardService::Current()->FirstBoard();
        EXPECT_EQ(player.Stuck(), "");
        EXPECT_FALSE(ProfileService::Current()->ReadOnly());
        EXPECT_FALSE(board.BoardDef()->ViewCamera->CameraMove.IsLocked());
        EXPECT_FALSE(board.BoardLogic()->IsLockedCell({19, 13, 1}));
    }
    TutorialDataManager::IsEnabled = false;
    DeviceClock::Release();
}

// The player has cleared all driftwood before a quest asks for it. Other trees count, too. They are under a fog that
// the player can pay for.
TEST(LessonIslands, OtherTreesCountForTheQuestIfAllDriftwoodIsGone) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 8));
    auto island = LessonIsland::Of(5);
    island.pieces = {{PieceType::A1, {{22, 11, 1}, {25, 13, 1}, {26, 13, 1}, {27, 13, 1}}}};
    island.quest = "4_CreatePiece_A2";
    island.Open();
    CurrencyHelper::Grant({{Currency::Mana, 6}});  // The lamplight that is left after the first fog.
    Player player;
    player.Play(300);
    EXPECT_TRUE(GameData<QuestsDataManager>()->IsQuestCompleted("3_KillTree")) << player.Worries();
    TutorialDataManager::IsEnabled = false;
    DeviceClock::Release();
}

TEST(LessonProgress, IsCompleteInSavesThatAreOlderThanTheTutorial) {
    TutorialDataManager::IsEnabled = true;
    OpenGame();  // An island that has been played for some time.
    const auto progress = TutorialDataManager::Current();
    ASSERT_TRUE(progress);
    for (const int step : {-4, 1, 9, 24}) EXPECT_TRUE(progress->IsCompeted(step)) << step;
    TutorialDataManager::IsEnabled = false;
    for (const int step : {-3, 0, 25}) EXPECT_FALSE(progress->IsCompeted(step)) << step;
}
}  // namespace
