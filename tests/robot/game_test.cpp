// The robot plays the game itself: on its islands with their first pieces, through the screen, on the views that
// players see.
#include <gtest/gtest.h>
#include "app/start_graph.h"
#include "robot/robot.h"
#include "support/opened_game.h"

namespace {
int Play(int seed, int moves) {
    Random::Shared() = Random(seed);
    const auto hand = New<ScreenHand>();
    EXPECT_TRUE(Hand::Watch());
    const auto robot = New<Robot>(*BoardService::Current()->FirstBoard(), *hand, seed);
    for (int move = 1; move <= moves; ++move)
        if (const auto wrong = robot->Play(); !wrong.empty()) {
            ADD_FAILURE() << "seed " << seed << ", move " << move << ": " << wrong;
            break;
        }
    return robot->Merges();
}

TEST(Robot, PlaysTheGameThroughTheScreen) {
    ApplicationInitializer::Launch();
    RunUntilOpen();
    EXPECT_GT(Play(1, 150), 2);
    ReloadScene("event1");
    while (UIService::Current()->IsShown("MainWindow")) Frame::Step(1 / 60.0);
    RunUntilOpen();
    Play(2, 100);
}
TEST(Robot, MergesOnThePlayground) {
    OpenGame();
    EXPECT_GT(Play(3, 300), 20);
}
}  // namespace
