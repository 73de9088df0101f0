// The market's clock: when there are new goods, and when there is energy for free. That is to be had a few times a day,
// for a while and once each time; the very first one whenever the player likes.
#pragma once
#include "core/timer.h"

class MarketLogicComponent : public Component<MarketLogicComponent, ECSEntity> {
public:
    Handle<TimerComponent> ResetMarketTimer;  // until there are new goods. Completing it brings them now

    Handle<TimerComponent> ResetEnergyTimer;  // until there is free energy; runs only while there is none
    Handle<TimerComponent> ClaimEnergyTimer;  // until it is gone; runs only while there is some
    bool IsFreeEnergyThere() const { return ClaimEnergyTimer && ClaimEnergyTimer->IsStarted; }
    bool FirstFreeEnergyClaimed() const;  // ever
    void FreeEnergyClaim();               // the player took it

    void OnRegisterEntity(ECSEntity& board) override;

private:
    void StartMarket(DateTime start);
    void UpdateEnergyTimers();
};

// When energy is free, by the seconds of a day: since midnight it is `now`, and it was last taken at `claimed`, which
// is negative for the days before. Each opening lasts `window`.
struct FreeEnergy {
    int left = -1;  // to take it; -1: there is none
    int next = -1;  // seconds until it comes; -1: never
    static FreeEnergy At(std::int64_t now, std::int64_t claimed, const std::vector<int>& openings, int window);
};
