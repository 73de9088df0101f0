// Tests the market and the energy lottery, by tapping the buttons that the player sees. The player must pay once and
// get the goods once, even if the window is closed right after the tap.
#include <gtest/gtest.h>
#include "economy/currency_helper.h"
#include "profile/air_ships.h"
#include "support/events_of.h"
#include "support/opened_game.h"
#include "support/watcher.h"
#include "trade/lottery.h"
#include "trade/market_logic.h"
#include "trade/market_save.h"
#include "ui/list.h"

namespace {
struct MarketWindowTest : testing::Test {
    MarketWindowTest() {
        Drawing::screen = {1920, 1080};
        OpenGame();
        Wait(1);
    }
    ~MarketWindowTest() override { Touch::CancelAll(); }
    static SceneObject& Part(const char* window, int row, const char* part) {
        const auto list = UIService::Current()->GetShowed(window)->Owner()->GetBelow<List>();
        return *list->At<AnyListItem>(row)->Owner()->Find(part);
    }
    static int Shipped(int type) {
        int count = 0;
        for (const auto& ship : Saved<AirShipSaveComponent>()->Items)
            for (const auto& [piece, amount] : ship.Payload) count += piece == type ? amount : 0;
        return count;
    }
};

TEST_F(MarketWindowTest, PutsEverythingEarnedWhileItIsOpenIntoOneAirShip) {
    UIService::Current()->ShowWindow(MarketModel{});
    Wait(1);
    const auto ships = Saved<AirShipSaveComponent>()->Items.size();
    const int before = Shipped(PieceType::CH_Free);
    const auto& claim = Part("MarketWindow", 0, "unlockObj/btnBuy");
    ASSERT_TRUE(claim.IsActive());
    Tap(claim);
    Tap(claim);
    EXPECT_EQ(Shipped(PieceType::CH_Free), before + 1) << "hers before anything has flown";
    EXPECT_EQ(Part("MarketWindow", 0, "lockObj/lockMessage").Get<Label>()->Text(), "Taken") << "nobody sold it";
    CurrencyHelper::Grant({{"A1", 2}});
    EXPECT_EQ(Saved<AirShipSaveComponent>()->Items.size(), ships + 1) << "all that is earned meanwhile goes with it";
    UIService::Current()->GetShowed("MarketWindow")->CloseNow();
    Wait(2);
    EXPECT_EQ(Shipped(PieceType::CH_Free), before + 1);
}

TEST_F(MarketWindowTest, ShowsPiecesEarnedInOtherWindowsAfterTheseAreClosed) {
    const auto market = UIService::Current()->ShowWindow(MarketModel{});
    auto* ship = market->Owner()->Find("panel/bucket/airShipContainer");
    Wait(1);
    const auto in_front = UIService::Current()->ShowWindow("SettingsWindow");
    CurrencyHelper::Grant({{"Boost_CR", 1}});
    Wait(2);
    EXPECT_EQ(ship->Scale().x, 0);
    in_front->Close();
    Wait(3);
    EXPECT_EQ(ship->Scale().x, 1);
    EXPECT_TRUE(ship->Find("airShipView/body/piece1")->IsActive());
}

TEST_F(MarketWindowTest, AsksForConfirmationBeforeItTakesCrystals) {
    CurrencyHelper::Grant({{"Crystals", 30}});
    const int crystals = CurrencyHelper::Balance("Crystals"), coins = CurrencyHelper::Balance("Coins");
    UIService::Current()->ShowWindow(MarketModel{MarketTabType::Coins});
    Wait(1);
    Tap(Part("MarketWindow", 0, "unlockObj/btnBuy"));
    Wait(1);
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), crystals);
    const auto question = UIService::Current()->GetShowed("ConfirmationWindow");
    ASSERT_TRUE(question);
    Tap(*question->Owner()->Find("#buy"));
    Wait(3);
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), crystals - 24);
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), coins + 120);
}

TEST_F(MarketWindowTest, TakesNoCrystalsForNewGoodsIfTheyHaveArrivedMeanwhile) {
    DeviceClock::Hold(DeviceClock::UtcNow());
    CurrencyHelper::Grant({{"Crystals", 30}});
    const int crystals = CurrencyHelper::Balance("Crystals");
    const auto clock = BoardService::Current()->FirstBoard()->GetComponent<MarketLogicComponent>()->ResetMarketTimer;
    const auto reset = [&](bool in_time) {
        UIService::Current()->ShowWindow(MarketModel{});
        Wait(1);
        Tap(*UIService::Current()->GetShowed("MarketWindow")->Owner()->Find("panel/content/btnReset"));
        Wait(1);
        DeviceClock::Step(TimeSpan::Of(in_time ? 60 : clock->SecondsLeft() + 1));
        Wait(0.1);
        Tap(*UIService::Current()->GetShowed("MessageWindow")->Owner()->Find("panel/buttonsPanel/btnBuy"));
        Wait(3);
        return CurrencyHelper::Balance("Crystals");
    };
    EXPECT_EQ(reset(false), crystals);
    EXPECT_EQ(reset(true), crystals - 5);
    DeviceClock::Release();
}

TEST_F(MarketWindowTest, SellsNothingOfASeasonThatIsOver) {
    DeviceClock::Hold(kNoon);
    SetBalance("Level", 18);
    SetBalance("Coins", 1000);
    ComeToDay(11);
    Wait(1);
    UIService::Current()->ShowWindow(MarketModel{MarketTabType::Building});
    Wait(1);
    // Returns the row of the chest; -1 if it isn't sold.
    const auto chest = [] {
        const auto goods = UIService::Current()->GetShowed("MarketWindow")->Owner()->GetBelow<List>();
        for (int row = 0; row < goods->Size(); ++row)
            if (Part("MarketWindow", row, "nameLabel").Get<Label>()->Text() == "Wooden Tulip Chest") return row;
        return -1;
    };
    ASSERT_GE(chest(), 0);
    EventOf(EventGroup::Seasonal)->NextState();
    Tap(Part("MarketWindow", chest(), "unlockObj/btnBuy"));
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), 1000);
    EXPECT_EQ(chest(), -1);
    DeviceClock::Release();
}

TEST_F(MarketWindowTest, TheEnergyLotteryTurnsOverOnlyOneFreeCard) {
    int told = 0;
    const int energy = CurrencyHelper::Balance("Energy");
    UIService::Current()->ShowWindow(EnergyLottery{.OnClick = Always{[&] { ++told; }}});
    Wait(0.5);
    for (const int card : {3, 3, 4}) Tap(Part("EnergyLotteryWindow", card, "gift"));
    Wait(1);
    for (const int card : {3, 4, 11})
        EXPECT_EQ(Part("EnergyLotteryWindow", card, "gift").Parent()->Scale(), (Vec3{1, 1, 1})) << card;
    EXPECT_EQ(told, 1);
    EXPECT_EQ(CurrencyHelper::Balance("Energy"), energy + 25);
    ASSERT_EQ(Saved<MarketSaveComponent>()->Lottrery.size(), 1U);
    EXPECT_TRUE(Saved<MarketSaveComponent>()->FirstEnergyClaimed);
    UIService::Current()->GetShowed("EnergyLotteryWindow")->Close();
    Wait(1);
    UIService::Current()->ShowWindow(EnergyLottery{});
    Wait(1);
    EXPECT_FALSE(Part("EnergyLotteryWindow", 3, "gift").IsActive()) << "it lies open until tomorrow";
    Tap(Part("EnergyLotteryWindow", 4, "gift"));
    EXPECT_EQ(Saved<MarketSaveComponent>()->Lottrery.size(), 1U) << "there is no free one now";
}
}  // namespace
