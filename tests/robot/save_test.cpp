// The robot leaves the game again and again, or is thrown out of it, and must find its island as it was saved.
#include <gtest/gtest.h>
#include "fields/fog_save.h"
#include "fields/test_field.h"
#include "robot/robot.h"

namespace {
// The whole main island without fogs, with trees and pieces at random.
std::shared_ptr<UserProfile> WildIsland(Random& random) {
    const std::shared_ptr<UserProfile> profile = DefaultProfileBuilder::Create();
    std::vector<std::string> fogs;
    const TestFieldData data(profile);
    for (const auto& fog : GameData<FogsDataManager>()->Fogs()) fogs.push_back(fog->Uid);
    profile->Field()->GetComponent<FogSaveComponent>()->SetCompleteFogIds(std::move(fogs));
    const TestField game(profile);
    constexpr int kinds[] = {PieceType::A1, PieceType::A1, PieceType::A2, PieceType::B1, PieceType::OB1_A};
    for (const auto& p : BoardPosition::GetRect(game.At(0, 0), 40, 40))
        if (game.Logic().IsEmpty(p) && random.Below(2) == 0) game.Put(kinds[random.Below(std::size(kinds))], p.X, p.Y);
    return game.SaveAndLoad();
}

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
