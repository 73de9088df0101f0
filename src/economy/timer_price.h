// Completes a timer early. This is free during the last seconds; otherwise the price depends on the time left.
//     TimerPrice::FastComplete(*timer, "board", "skip");
#pragma once
#include "core/currency_pair.h"
#include "core/timer.h"

struct TimerPrice {
    // Timers with this Tag are never completed for coins, even if an event allows it: they end with a reward, which
    // could be worth more than the coins.
    static constexpr auto kNeverForCoins = "neverForCoins";

    static bool IsFree(const TimerComponent& timer);
    // True if a video ad can shorten this building now. Only on the main island.
    static bool CanShortenWithAd(const TimerComponent& timer);
    // The price for completing the timer now: in crystals, or in coins if an event allows this and the player has
    // enough. FastComplete() takes this price.
    static CurrencyPair Get(const TimerComponent& timer);
    static bool IsForCoins(const TimerComponent& timer);  // True if an event has changed the price to coins.
    // The price for skipping this number of minutes.
    static int CalcCoefficient(int minutes);
    static void FastComplete(TimerComponent& timer, std::string_view location, std::string_view reason);
};
