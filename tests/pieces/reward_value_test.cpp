#include "pieces/reward_value.h"
#include <gtest/gtest.h>
#include "board/piece_type.h"
#include "economy/constants_data_manager.h"
#include "pieces/pieces_data_manager.h"

TEST(RewardValue, ConvertsRewardsToCoinsAndCrystals) {
    PieceType::Init();
    const auto hub = New<GameDataManager>();
    GameDataService::SetManager(hub);
    hub->Add<PiecesDataManager>();
    auto& constants = *hub->Add<ConstantsDataManager>();
    constants.CrystalsToCoins = 12.5F;
    constants.EnergyToCoins = 8;

    using Pairs = std::vector<CurrencyPair>;
    const int house = GetPieceDef(PieceType::A5)->ExchangePrice->Amount;
    const struct {
        Pairs rewards;
        int coins, crystals;
    } cases[] = {
        {{}, 0, 0},
        {{{"Coins", 30}}, 30, 3},
        {{{"Crystals", 3}}, 38, 3},
        {{{"Energy", 10}, {"Coins", 1}}, 81, 8},
        {{{"Mana", 550}}, 2663, 213},
        {{{"Mana", 551}}, 2638, 211},
        {{{"A5", 2}}, 2 * house, static_cast<int>(std::ceil(2.0 * house / 12.5))},
        {{{"ManaFake", 5}, {"Boost_WR", 1}, {"Coins", 2'000'000'000}, {"Coins", 2'000'000'000}}, INT_MAX, 320'000'005},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        EXPECT_EQ(RewardValue::InCoins(c.rewards), c.coins);
        EXPECT_EQ(RewardValue::InCrystals(c.rewards), c.crystals);
    }

    EXPECT_EQ(RewardValue::AsPieces({"Mana", 26}), (Pairs{{"Mana2", 2}, {"Mana1", 1}}));
    EXPECT_EQ(RewardValue::Text({{"Mana2", 2}, {"Mana1", 1}, {"A1", 1}}),
              "<sprite name=icon_Mana>25 <sprite name=A1>1");
    EXPECT_EQ(RewardValue::Text({{"PR_C1", 3}}), "<sprite name=PR_C1>3") << "though they have a price";
}
