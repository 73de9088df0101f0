#include "economy/timer_price.h"
#include <gtest/gtest.h>
#include "core/event_games.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "support/full_purse.h"

TEST(TimerPrice, IsPaidOnlyOnceToSkipATimer) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    auto hub = New<GameDataManager>();
    GameDataService::SetManager(hub);
    auto* constants = hub->Add<ConstantsDataManager>();
    LogBook::errors = 0;  // Ignores the error about the missing table.
    constants->FreeTimeLimit = 5;
    constants->HourBasePrice = 10;
    constants->DayBasePrice = 100;
    for (auto [minutes, price] : {std::pair{1, 1}, {60, 10}, {61, 14}, {1440, 100}, {0, 0}, {-5, 0}})
        EXPECT_EQ(TimerPrice::CalcCoefficient(minutes), price) << minutes;

    const FullPurse purse({{"Crystals", 9}});
    const auto timer = New<TimerComponent>();
    int completed = 0;
    timer->OnComplete.Connect(Always{[&] { ++completed; }});
    timer->Delay = 3600;
    timer->Start();
    TimerPrice::FastComplete(*timer, "board", "skip");
    EXPECT_TRUE(timer->IsStarted) << "nobody paid";
    purse["Crystals"].Amount = 25;
    TimerPrice::FastComplete(*timer, "board", "skip");
    TimerPrice::FastComplete(*timer, "board", "skip");
    EXPECT_EQ(completed, 1) << "an ended timer is neither paid for nor completed again";
    EXPECT_EQ(purse["Crystals"].Amount, 15);

    timer->Delay = 5;
    timer->Start();
    TimerPrice::FastComplete(*timer, "board", "skip");
    timer->Start();
    DeviceClock::Step(TimeSpan::Of(7));  // The time is over, but the timer completes only in the next frame.
    TimerPrice::FastComplete(*timer, "board", "skip");
    EXPECT_EQ(completed, 3);
    EXPECT_EQ(purse["Crystals"].Amount, 15) << "the last moments are free";
    DeviceClock::Release();
}

TEST(TimerPrice, IsInCoinsIfAnEventAllowsItAndThePlayerHasEnough) {
    struct Events : IEventGames {
        bool IsInProgress(EventGameType) const override { return true; }
        const CurrencyPair* RewardForBuilding(int) const override { return nullptr; }
    };
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    const FullPurse purse;
    EventGamesService::SetManager(New<Events>());
    const auto timer = New<TimerComponent>();
    timer->Delay = 3600;
    timer->Start();
    const CurrencyPair usual = TimerPrice::Get(*timer), coins{"Coins", 12 * usual.Amount};
    EXPECT_EQ(usual.Currency, "Crystals");
    EventGamesService::Current()->Rules.CoinsForCrystal = 12;
    purse["Coins"].Amount = coins.Amount;
    EXPECT_EQ(TimerPrice::Get(*timer), coins);
    purse["Coins"].Amount = coins.Amount - 1;
    EXPECT_EQ(TimerPrice::Get(*timer), usual);
    EventGamesService::SetManager(nullptr);
    DeviceClock::Release();
}
