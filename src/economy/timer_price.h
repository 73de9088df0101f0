// Completing a timer early: free for its last moments, else for a price that grows with the time left.
//     TimerPrice::FastComplete(*timer, "board", "skip");
#pragma once
#include "core/currency_pair.h"
#include "core/timer.h"

struct TimerPrice {
    static bool IsFree(const TimerComponent& timer);
    static bool IsWorthAFilm(const TimerComponent& timer);  // of a building at home: watching one shortens it
    static CurrencyPair Get(const TimerComponent& timer);   // in its PriceCurrency
    static int CalcCoefficient(int minutes);
    static void FastComplete(TimerComponent& timer, std::string_view location, std::string_view reason);
    static void Purchase(TimerComponent& timer, const CurrencyPair& price, std::string_view location,
                         std::string_view reason);
};
