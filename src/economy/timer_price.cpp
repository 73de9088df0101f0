#include "economy/timer_price.h"
#include <algorithm>
#include <cmath>
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "core/event_games.h"
#include "economy/ads.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "profile/current_profile.h"
#include "profile/field_names.h"
#include "profile/profile_manager.h"

bool TimerPrice::IsFree(const TimerComponent& timer) {
    const auto constants = GameData<ConstantsDataManager>();
    return timer.PassedSeconds() <= timer.Delay && timer.SecondsLeft() <= (constants ? constants->FreeTimeLimit : 0);
}

bool TimerPrice::CanShortenWithAd(const TimerComponent& timer) {
    const auto constants = GameData<ConstantsDataManager>();
    const auto profile = CurrentProfile();
    if (!constants || !profile || profile->PlayedFieldName() != GameFieldNames::MAIN_FIELD_NAME) return false;
    const double left = timer.SecondsLeft();
    return left >= constants->AdBuildingMinTime && left <= constants->AdBuildingMaxTime &&
           AdsService::IsAvailable(AdPlace::SpeedUp);
}

int TimerPrice::CalcCoefficient(int minutes) {
    const auto constants = GameData<ConstantsDataManager>();
    if (!constants || minutes <= 0) return 0;
    // The price is a power of the time, so that an hour costs HourBasePrice and a day DayBasePrice.
    const bool hours = minutes <= 60;
    const double base = hours ? constants->HourBasePrice : constants->DayBasePrice;
    const double price = std::nearbyint(std::pow(minutes, std::log(base) / std::log(hours ? 60 : 1440)));
    return static_cast<int>(std::min<double>(price, std::numeric_limits<int>::max()));
}
CurrencyPair TimerPrice::Get(const TimerComponent& timer) {
    const double minutes = std::ceil(timer.SecondsLeft() / 60);
    const int whole = static_cast<int>(std::clamp<double>(minutes, 0, std::numeric_limits<int>::max()));
    const CurrencyPair price{timer.PriceCurrency, std::max(1, CalcCoefficient(whole))};
    const std::int64_t coins = timer.Tag == kNeverForCoins ? 0 : EventGamesService::Rules().CoinsForCrystal;
    const auto most = std::int64_t{std::numeric_limits<int>::max()};
    const CurrencyPair in_coins{Currency::Coins, static_cast<int>(std::min(coins * price.Amount, most))};
    return coins > 0 && CurrencyHelper::IsCanPurchase(in_coins) ? in_coins : price;
}
bool TimerPrice::IsForCoins(const TimerComponent& timer) {
    return !IsFree(timer) && Get(timer).Currency == Currency::Coins;
}

void TimerPrice::FastComplete(TimerComponent& timer, std::string_view location, std::string_view reason) {
    if (!timer.IsStarted) return;
    // If the time is already over, completing the timer is free: it would end in the next frame anyway.
    const bool is_over = timer.PassedSeconds() >= timer.Delay;
    if (!is_over && !IsFree(timer)) {
        const CurrencyPair price = Get(timer);
        if (!CurrencyHelper::Purchase(Currency::Timer, 1, price)) return;
        AnalyticsService::Current()->SendPurchase(location, reason, {price}, {});
    }
    PlaySound(SoundId::TimeBoost);
    timer.Complete();
}
