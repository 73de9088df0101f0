// Completing a timer early: free for its last moments, else for a price that grows with the time left.
//     TimerPrice::FastComplete(*timer, "board", "skip");
#pragma once
#include "core/currency_pair.h"
#include "core/timer.h"

struct TimerPrice {
    // The Tag of waits that an event never sells for coins: what they end pays at once, and would pay for itself.
    static constexpr auto kNeverForCoins = "neverForCoins";

    static bool IsFree(const TimerComponent& timer);
    static bool IsWorthAFilm(const TimerComponent& timer);  // of a building at home: watching one shortens it
    // In crystals; in coins while an event sells it for them and the player has enough. What a button shows is what
    // goes.
    static CurrencyPair Get(const TimerComponent& timer);
    static bool IsForCoins(const TimerComponent& timer);  // now, thanks to an event
    static int CalcCoefficient(int minutes);
    static void FastComplete(TimerComponent& timer, std::string_view location, std::string_view reason);
};
