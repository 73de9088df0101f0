#include "trade/reward_pieces.h"
#include <gtest/gtest.h>
#include "board/board_logic.h"
#include "support/full_purse.h"
#include "support/test_board.h"

namespace {
struct Ship : IPieceRewards {
    std::vector<CurrencyPair> cargo;
    void Keep(const std::vector<CurrencyPair>& pieces) override {
        cargo.insert(cargo.end(), pieces.begin(), pieces.end());
    }
};
}  // namespace

TEST(RewardPieces, GoToTheBoardOrAllToAnAirShipIfThereIsNoRoom) {
    const FullPurse purse({{"Coins", 10}});
    const auto ship = New<Ship>();
    PieceRewardsService::SetManager(ship);
    const TestBoard board;
    board.Water(10, 10, 3, 1);
    board.Open();
    const auto near = TestBoard::At(11, 10);
    const auto count = [&] {
        int pieces = 0;
        for (int x = 10; x < 13; ++x) pieces += board.TypeAt(x, 10) == PieceType::A1;
        return pieces;
    };

    EXPECT_FALSE(RewardPieces::Give({{"A1", 2}, {"Mana", 5}}, {"Coins", 11}, near));
    EXPECT_EQ(count(), 0);
    EXPECT_TRUE(RewardPieces::Give({{"A1", 2}, {"Mana", 5}}, {"Coins", 10}, near));
    EXPECT_EQ(count(), 2);
    EXPECT_EQ(purse["Mana"].Amount, 5);
    EXPECT_EQ(purse["Coins"].Amount, 0);
    PlayerHand::Watch();

    EXPECT_TRUE(RewardPieces::Give({{"A1", 2}, {"PR_A5", 1}, {"Mana", 5}}, {"Cash", 0}, near));
    EXPECT_EQ(count(), 2);
    EXPECT_EQ(ship->cargo, (std::vector<CurrencyPair>{{"A1", 2}, {"PR_A5", 1}}));
    EXPECT_EQ(purse["Mana"].Amount, 10);
}
