// The robot leaves the game again and again, or is thrown out of it, and must find its island as it was saved.
#include <gtest/gtest.h>
#include "robot/robot.h"
#include "robot/wild_island.h"

namespace {
TEST(Robot, FindsItsIslandAsItWasSaved) {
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
            if (random.Below(10) > 0) continue;  // what comes after the last save is lost
            PlayerHand::Watch();
            profile = game.SaveAndLoad();
            saved = game.Picture();
        }
        merges += robot->Merges();
    }
    EXPECT_GT(merges, 50);
}

}  // namespace
