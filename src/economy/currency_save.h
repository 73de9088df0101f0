// What the profile keeps of energy and builders besides their balances. Written in place by energy.h and workers.h.
#pragma once
#include "profile/saved_part.h"

class TimerComponent;

struct CurrencySaveComponent : SavedPart<CurrencySaveComponent> {
    std::int64_t EnergyLastUpdate = 0, EnergyResetPurchase = 0;  // Unix seconds; 0: never
    std::int64_t EventEnergyLastUpdate = 0, EventEnergyResetPurchase = 0;
    std::string InfinityEnergy, ExtraWorker;  // timers that run: "delay,start"
    std::string WorkerUnlockDelay;
    int IgnoreReturnWorkerAmount = 0;

    void Describe(Members& m) override;
    static std::string TimerText(const TimerComponent& timer);
    static void InitTimer(std::string_view text, TimerComponent& timer);  // an empty text leaves it alone
};
