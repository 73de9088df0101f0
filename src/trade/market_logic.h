// The market's timers: when new goods come, and when free energy is available. Free energy comes several times a day.
// Each time, the player can claim it once, within a few hours. Only the very first free energy never expires.
#pragma once
#include "core/timer.h"

class MarketLogicComponent : public Component<MarketLogicComponent, ECSEntity> {
public:
    // Runs until new goods come. To bring them at once, call Complete() of this timer.
    Handle<TimerComponent> ResetMarketTimer;

    // Runs until free energy comes, and only while none is available.
    Handle<TimerComponent> ResetEnergyTimer;
    // Runs until the free energy expires, and only while some is available.
    Handle<TimerComponent> ClaimEnergyTimer;
    bool IsFreeEnergyThere() const { return ClaimEnergyTimer && ClaimEnergyTimer->IsStarted; }
    bool FirstFreeEnergyClaimed() const;  // True if the player has ever claimed free energy.
    void FreeEnergyClaim();               // Remembers that the player has just claimed free energy.

    void OnRegisterEntity(ECSEntity& board) override;

private:
    void StartMarket(DateTime start);
    void UpdateEnergyTimers();
};

// When free energy is available. Times are in seconds since today's midnight. `claimed`: the last claim, negative if
// before today. `openings`: when free energy comes each day, in ascending order. `window`: how long the player can
// claim it.
struct FreeEnergy {
    int left = -1;  // Seconds left to claim free energy. -1: none is available.
    int next = -1;  // Seconds until free energy comes. -1: never.
    static FreeEnergy At(std::int64_t now, std::int64_t claimed, const std::vector<int>& openings, int window);
};
