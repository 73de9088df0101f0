#include "economy/timer_price.h"
#include <gtest/gtest.h>
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "support/full_purse.h"

namespace {
struct Shops : IShops {
    Later<> bought;
    bool Offer(const CurrencyPair&, Later<> on_bought) override {
        bought = std::move(on_bought);
        return true;
    }
};
}  // namespace

TEST(TimerPrice, IsPaidOnce) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    auto hub = New<GameDataManager>();
    GameDataService::SetManager(hub);
    auto* constants = hub->Add<ConstantsDataManager>();
    LogBook::errors = 0;  // it has no table here
    constants->FreeTimeLimit = 5;
    constants->HourBasePrice = 10;
    constants->DayBasePrice = 100;
    for (auto [minutes, price] : {std::pair{1, 1}, {60, 10}, {61, 14}, {1440, 100}, {0, 0}, {-5, 0}})
        EXPECT_EQ(TimerPrice::CalcCoefficient(minutes), price) << minutes;

    const FullPurse purse;
    const auto shops = New<Shops>();
    ShopsService::SetManager(shops);
    const auto timer = New<TimerComponent>();
    int completed = 0;
    timer->OnComplete.Connect(Always{[&] { ++completed; }});
    timer->Delay = 3600;
    timer->PriceCurrency = "Coins";
    timer->Start();
    TimerPrice::FastComplete(*timer, "board", "skip");
    EXPECT_TRUE(timer->IsStarted) << "nobody paid";
    purse["Coins"].Amount = 25;
    shops->bought();
    EXPECT_EQ(completed, 1);
    shops->bought();
    TimerPrice::FastComplete(*timer, "board", "skip");
    EXPECT_EQ(completed, 1) << "an ended timer is neither paid for nor completed again";
    EXPECT_EQ(purse["Coins"].Amount, 15);

    timer->Delay = 5;
    timer->Start();
    TimerPrice::FastComplete(*timer, "board", "skip");
    EXPECT_EQ(purse["Coins"].Amount, 15) << "the last moments are free";
    DeviceClock::Release();
}
