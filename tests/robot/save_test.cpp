// The robot's game ends again and again, usually some moves after the last save. The next game must begin with the
// island as it was saved.
#include <gtest/gtest.h>
#include "robot/robot.h"
#include "robot/wild_island.h"

namespace {
TEST(Robot, FindsTheIslandAsLastSavedAfterEachRestart) {
    Random random(3);
    Random::Shared() = Random(3);
    auto profile = WildIsland(random);
    std::string saved;
    int merges = 0;
    for (int run = 0; run < 12; ++run) {
        const TestField game(profile);
        PlayerHand::Watch();
        if (run > 0) { ASSERT_EQ(game.Picture(), saved) << "run " << run; }
        saved = game.Picture();
        profile = game.SaveAndLoad();
        const auto robot = New<Robot>(*game.board, *game.hand, run);
        for (int move = 0; move < 60; ++move) {
            if (const auto wrong = robot->Play(); !wrong.empty()) FAIL() << "run " << run << ": " << wrong;
            if (random.Below(10) > 0) continue;  // Saves only now and then. Moves after the last save are lost.
            PlayerHand::Watch();
            profile = game.SaveAndLoad();
            saved = game.Picture();
        }
        merges += robot->Merges();
    }
    EXPECT_GT(merges, 50);
}

}  // namespace
