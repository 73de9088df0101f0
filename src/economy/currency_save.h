// Saved data of energy and builders, except their balances. energy.h and workers.h write to it directly.
#pragma once
#include "profile/saved_part.h"

class TimerComponent;

struct CurrencySaveComponent : SavedPart<CurrencySaveComponent> {
    std::int64_t EnergyLastUpdate = 0, EnergyResetPurchase = 0;  // In Unix seconds; 0: never.
    std::int64_t EventEnergyLastUpdate = 0, EventEnergyResetPurchase = 0;
    std::string InfinityEnergy, ExtraWorker;  // Running timers, see TimerText(). Empty: not running.
    // The builders' jobs, and how many builders leave after their job: see WorkersComponent::Load().
    std::string WorkerUnlockDelay;
    int IgnoreReturnWorkerAmount = 0;

    void Describe(Members& m) override;
    // Returns "delay,start" (in seconds and Unix seconds). Empty if the timer isn't running.
    static std::string TimerText(const TimerComponent& timer);
    static void InitTimer(std::string_view text, TimerComponent& timer);  // Does nothing if `text` is empty.
};
