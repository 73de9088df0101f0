#include "economy/energy.h"
#include <gtest/gtest.h>
#include "core/event_games.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_save.h"
#include "engine/scene/frame.h"
#include "support/full_purse.h"

namespace {
struct Board : Component<Board, ECSEntity> {};

struct EnergyTest : testing::Test {
    FullPurse purse{{{"Energy", 10}, {"EnergyLimit", 80}, {"Coins", 250}}};
    std::shared_ptr<GameDataManager> hub = New<GameDataManager>();
    std::shared_ptr<Board> board;
    Handle<EnergyComponent> energy;

    EnergyTest() {
        DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
        GameDataService::SetManager(hub);
        auto& constants = *hub->Add<ConstantsDataManager>();
        constants.EnergyRefillDelay = 120;
        constants.EnergyPriceResetDelay = 86400;
        constants.EnergyPriceAddPercent = 50;
    }
    ~EnergyTest() override {
        GameDataService::SetManager(nullptr);
        DeviceClock::Release();
    }
    void Open() {
        board = New<Board>();
        energy = board->RegisterComponent(EnergyComponent::Main());
    }
    static void Pass(double seconds) {
        DeviceClock::Step(TimeSpan::Of(seconds));
        Frame::Step(seconds);
    }
    int Energy() { return purse["Energy"].Amount; }
};
}  // namespace

TEST_F(EnergyTest, RefillsWhileTheGameRuns) {
    Open();
    Pass(119);
    EXPECT_EQ(Energy(), 10);
    Pass(1);
    EXPECT_EQ(Energy(), 11);
    Pass(120);
    EXPECT_EQ(Energy(), 12);
    Pass(250);  // One long frame, as after a pause of the app.
    EXPECT_EQ(Energy(), 14);
    EXPECT_EQ(energy->Timer->PassedSeconds(), 10);
    CurrencyHelper::Grant({{"Energy", 100}});
    EXPECT_FALSE(energy->Timer->IsStarted) << "there is enough";
    Pass(1000);
    EXPECT_EQ(Energy(), 114);
    CurrencyHelper::Spend({"Energy", 40});
    EXPECT_EQ(energy->Timer->SecondsLeft(), 120);
}

TEST_F(EnergyTest, RefillsWhileTheAppIsClosed) {
    const struct {
        // `timer_seconds`: how much of the time for the next point has passed. -1: the timer is off.
        int balance, seconds_away, expected, timer_seconds;
    } cases[] = {{10, 3900, 42, 60}, {79, 600, 80, -1}, {80, 600, 80, -1},
                 {95, 600, 95, -1},  {10, 0, 10, 0},    {10, -900, 10, 0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.seconds_away);
        purse["Energy"].Amount = c.balance;
        Saved<CurrencySaveComponent>()->EnergyLastUpdate = DeviceClock::Unix() - c.seconds_away;
        EXPECT_EQ(EnergyComponent::BalanceByNow("Energy"), c.expected);
        EXPECT_EQ(EnergyComponent::IsFullByNow("Energy"), c.expected >= 80);
        EXPECT_EQ(Energy(), c.balance);
        Open();
        EXPECT_EQ(Energy(), c.expected);
        EXPECT_EQ(energy->Timer->IsStarted, c.timer_seconds >= 0);
        if (c.timer_seconds >= 0) { EXPECT_EQ(energy->Timer->PassedSeconds(), c.timer_seconds); }
    }
    Saved<CurrencySaveComponent>()->EnergyLastUpdate = 0;  // A new player has no date here.
    purse["Energy"].Amount = 10;
    Open();
    EXPECT_EQ(Energy(), 10);
    EXPECT_EQ(energy->Timer->PassedSeconds(), 0);
}

// While the player is on an event's island, the board there doesn't refill the energy of the main island.
TEST_F(EnergyTest, AddsRewardsToWhatHasRefilledWhileThePlayerWasOnAnotherIsland) {
    const struct {
        int seconds_before, reward, seconds_after, expected;
    } cases[] = {{9000, 80, 600, 160}, {4800, 60, 600, 110}, {1200, 20, 1200, 50}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.seconds_before);
        board = New<Board>();
        board->RegisterComponent(EnergyComponent::OfEvents());
        Pass(0);  // The last board is destroyed at the end of the frame.
        purse["Energy"].Amount = 10;
        Saved<CurrencySaveComponent>()->EnergyLastUpdate = DeviceClock::Unix();
        Pass(c.seconds_before);
        CurrencyHelper::Grant({{"Energy", c.reward}});
        Pass(c.seconds_after);
        EXPECT_EQ(EnergyComponent::BalanceByNow("Energy"), c.expected);
        Open();
        EXPECT_EQ(Energy(), c.expected);
    }
}

TEST_F(EnergyTest, RestoresItsTimersAfterAReload) {
    Open();
    energy->Infinity->Delay = 600;
    energy->Infinity->Start();
    Pass(130);
    const std::string infinity = Saved<CurrencySaveComponent>()->InfinityEnergy;
    EXPECT_EQ(infinity, "600," + std::to_string(DeviceClock::Unix() - 130));
    Open();
    EXPECT_EQ(Energy(), 11);
    EXPECT_EQ(energy->Timer->PassedSeconds(), 10);
    EXPECT_EQ(energy->Infinity->SecondsLeft(), 470);
    Pass(470);
    EXPECT_EQ(Saved<CurrencySaveComponent>()->InfinityEnergy, "");
}

TEST_F(EnergyTest, DoesNotRefillIfTheRefillDelayIsZero) {
    hub->GetComponent<ConstantsDataManager>()->EnergyRefillDelay = 0;
    Saved<CurrencySaveComponent>()->EnergyLastUpdate = DeviceClock::Unix() - 1000;
    Open();
    Pass(1000);
    EXPECT_EQ(Energy(), 10);
}

TEST_F(EnergyTest, BuyingLargePacksRaisesThePriceForADay) {
    hub->Add<ShopDataManager>();
    Open();
    const auto products = energy->Products();
    ASSERT_GE(products.size(), 3U);
    EXPECT_EQ(products[1].Products[0].Amount, 250 / 8) << "as many single points as the coins buy";
    EXPECT_EQ(products[1].Price.Amount, 250 / 8 * 8);
    purse["Coins"].Amount = 100000;
    const auto full = energy->Products().at(1);
    EXPECT_EQ(full.Products[0].Amount, 80) << "who can afford the full pack needs no single points";
    for (const int step : {1, 1, 1, 2, 2, 3, 3}) {
        EXPECT_EQ(energy->PurchaseStep(), step);
        energy->IncrementPrice(full);
    }
    ShopDef small = full;
    small.Price.Amount = full.Price.Amount / 2 - 1;
    const int bought = purse["EnergyStep"].Amount;
    energy->IncrementPrice(small);
    EXPECT_EQ(purse["EnergyStep"].Amount, bought);
    Pass(86400);
    EXPECT_EQ(energy->PurchaseStep(), 1);
}

struct Events : IEventGames {
    bool IsInProgress(EventGameType) const override { return false; }
    const CurrencyPair* RewardForBuilding(int) const override { return nullptr; }
};
TEST_F(EnergyTest, RefillsFasterDuringAnEvent) {
    EventGamesService::SetManager(New<Events>());
    auto& sooner = EventGamesService::Current()->Rules.EnergyTimeCut;
    Open();
    sooner = 0.25F;  // An event begins. The current energy point still takes 120 s, the next ones 90 s.
    Pass(120 + 8 * 90);
    EXPECT_EQ(Energy(), 19);
    sooner = 0;  // The event ends. The current energy point still takes 90 s.
    Pass(90 + 3 * 120);
    EXPECT_EQ(Energy(), 23);
    sooner = 0.25F;
    hub->GetComponent<ConstantsDataManager>()->EnergyRefillDelay = 130;
    EXPECT_EQ(energy->RefillDelay(), 100);
}
