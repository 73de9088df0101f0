// Tests purchases and rewards: no currency or piece may be lost or doubled.
#include <gtest/gtest.h>
#include "economy/currency_helper.h"
#include "support/full_purse.h"

namespace {
using Pairs = std::vector<CurrencyPair>;

struct Flights : IFlights {
    std::vector<std::shared_ptr<Flight>> in_the_air;
    void Fly(Vec2, std::shared_ptr<Flight> flight, double) override { in_the_air.push_back(std::move(flight)); }
    void Rise(BoardPosition, std::shared_ptr<Flight> flight, double) override {
        in_the_air.push_back(std::move(flight));
    }
};
struct Pieces : IPieceRewards {
    Pairs kept;
    void Keep(const Pairs& pieces) override { kept.insert(kept.end(), pieces.begin(), pieces.end()); }
};
struct Shops : IShops {
    Pairs offered;
    bool Offer(const CurrencyPair& missing, Later<>) override {
        offered.push_back(missing);
        return true;
    }
};

struct PurseTest : testing::Test {
    FullPurse purse{{{"Coins", 50}, {"Crystals", 4}, {"Energy", 0}}};
    std::shared_ptr<Flights> flights = New<Flights>();
    std::shared_ptr<Pieces> pieces = New<Pieces>();
    std::shared_ptr<Shops> shops = New<Shops>();
    int done = 0;
    Later<> count = Always{[this] { ++done; }};

    PurseTest() {
        FlightsService::SetManager(flights);
        PieceRewardsService::SetManager(pieces);
        ShopsService::SetManager(shops);
    }
    ~PurseTest() override {
        FlightsService::SetManager(nullptr);
        PieceRewardsService::SetManager(nullptr);
        ShopsService::SetManager(nullptr);
    }
    static int Shown(std::string_view currency) { return PurseService::Current()->Shown(currency); }
};
}  // namespace

TEST_F(PurseTest, PaysAllPricesOrNone) {
    const struct {
        Pairs prices;
        bool paid;
        int coins, crystals;
    } cases[] = {
        {{{"Coins", 30}, {"Crystals", 0}}, true, 20, 4},
        {{{"Coins", 30}, {"Crystals", 5}}, false, 50, 4},
        {{{"Coins", 30}, {"Coins", 30}}, false, 50, 4},  // Enough for either price, but not for both.
        {{{"Coins", 2'000'000'000}, {"Coins", 2'000'000'000}}, false, 50, 4},
        {{{"Codex", 1}}, false, 50, 4},
        {{{"Cash", 4}}, true, 50, 4},
        {{{"AD", 1}}, true, 50, 4},
        {{{"Coins", -5}}, true, 50, 4},
        {{{"no such thing", 1}}, false, 50, 4},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::PrintToString(&c - cases));
        purse["Coins"] = {"Coins", 50}, purse["Crystals"] = {"Crystals", 4}, purse["Energy"] = {"Energy", 0};
        EXPECT_EQ(CurrencyHelper::Purchase("Energy", 10, c.prices), c.paid);
        EXPECT_EQ(purse["Coins"].Amount, c.coins);
        EXPECT_EQ(purse["Coins"].SpentAmount, 50 - c.coins);
        EXPECT_EQ(purse["Crystals"].Amount, c.crystals);
        EXPECT_EQ(purse["Energy"].Amount, c.paid ? 10 : 0);
        EXPECT_EQ(purse["Energy"].BoughtAmount, c.paid ? 10 : 0);
    }
}

TEST_F(PurseTest, OffersTheMissingCurrencyIfThePlayerCannotPay) {
    EXPECT_FALSE(CurrencyHelper::Buy({{"Energy", 5}, {"A1", 2}}, {"Crystals", 10}));
    EXPECT_EQ(shops->offered, (Pairs{{"Crystals", 6}}));
    EXPECT_EQ(purse["Energy"].Amount, 0);
    EXPECT_TRUE(pieces->kept.empty());
    EXPECT_FALSE(CurrencyHelper::IsCanPurchase({"Crystals", 10}));
    EXPECT_EQ(shops->offered.size(), 1U) << "asking alone opens nothing";
}

TEST_F(PurseTest, AddsRewardsAtOnceButShowsThemAfterTheirAnimation) {
    auto earned = CurrencyHelper::Grant({{"Coins", 12}, {"A1", 2}, {"PR_A5", 3}, {"Energy", 0}});
    EXPECT_EQ(purse["Coins"].Amount, 62);
    EXPECT_EQ(purse["PR_A5"].Amount, 3) << "a harvest is a currency, though a piece has its name";
    EXPECT_EQ(pieces->kept, (Pairs{{"A1", 2}}));
    EXPECT_EQ(Shown("Coins"), 50);
    CurrencyHelper::Spend({"Coins", 60});
    EXPECT_EQ(Shown("Coins"), -10) << "it is the player's, seen or not";

    earned->Fly({}, count);
    ASSERT_EQ(flights->in_the_air.size(), 2U);
    flights->in_the_air[0]->Land(5);
    EXPECT_EQ(Shown("Coins"), -5);
    flights->in_the_air[0]->Land(100);
    EXPECT_EQ(Shown("Coins"), 2);
    EXPECT_EQ(done, 0);
    flights->in_the_air.clear();  // As if the view of the flying rewards were destroyed.
    EXPECT_EQ(Shown("PR_A5"), 3);
    earned.reset();
    EXPECT_EQ(done, 1);
    EXPECT_EQ(purse["Coins"].Amount, 2);
}

TEST_F(PurseTest, RewardCallbackRunsOnceEvenWithoutAnAnimation) {
    CurrencyHelper::Grant({})->Fly({}, count);
    EXPECT_EQ(done, 1);
    CurrencyHelper::Grant({{"A1", 1}})->Rise({}, 0, count);
    EXPECT_EQ(done, 2);
    FlightsService::SetManager(nullptr);
    CurrencyHelper::Grant({{"Coins", 1}, {"Energy", 1}})->Fly({}, count);
    EXPECT_EQ(done, 3);
    CurrencyHelper::Grant({{"Coins", 1}});
    EXPECT_EQ(Shown("Coins"), 52);
}

TEST_F(PurseTest, AReloadDuringARewardAnimationLosesNothing) {
    CurrencyHelper::Grant({{"Coins", 10}})->Fly({}, count);
    const auto open = CurrencyHelper::Grant({{"Coins", 5}});
    PurseService::SetManager(New<Purse>());
    EXPECT_EQ(Shown("Coins"), 65);
    flights->in_the_air.clear();
    EXPECT_EQ(Shown("Coins"), 65);
    EXPECT_EQ(purse["Coins"].Amount, 65);
}

TEST_F(PurseTest, NotifiesListenersOfPurchasesAndRewards) {
    std::string told;
    const auto purse = PurseService::Current();
    purse->OnShownChanged.Connect(Always{[&](std::string_view currency) { told += std::string(currency) + " "; }});
    purse->OnDeal.Connect(Always{[&](const Deal& d) { told += std::to_string(d.Amount) + d.Product + "! "; }});
    CurrencyHelper::Purchase("Energy", 2, {"Coins", 5});
    EXPECT_EQ(told, "Coins Energy 2Energy! ");
    told.clear();
    CurrencyHelper::Grant({{"Mana", 3}});
    EXPECT_EQ(told, "3Mana! Mana ");
}
