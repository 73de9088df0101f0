// Single numbers that designers tune, from configs/constants.data. Those that the table lacks keep their value.
#pragma once
#include "core/game_data.h"

class ConstantsDataManager : public Component<ConstantsDataManager, DataManager> {
public:
    // Times in seconds.
    int MarketUpdateDelay = 0, MarketUpdatePrice = 0;
    int StartLevelFirefly = 0, StartLevelEventGame = 0, StartLevelAD = 0;  // levels that bring them
    int MaxOrders = 0;                                                     // at once
    int FreeTimeLimit = 0;                                                 // the last seconds of a timer cost nothing
    float HourBasePrice = 1, DayBasePrice = 1;                             // what skipping so much time costs
    int EnergyRefillDelay = 0, EventEnergyRefillDelay = 0;                 // for one point
    int EnergyPriceAddPercent = 0;  // energy grows dearer with packs of so much of the full one's price
    int EnergyPriceResetDelay = 0, EventEnergyPriceResetDelay = 0;  // and is as cheap as before after so long
    int DelayToClaimFreeEnergy = 0;
    int MergeHintMinimalEffectiveness = 0, MergeHintMinimalLevel = 0;
    int EventLastChanceDelay = 0;
    int AdBuildingMinTime = 0, AdBuildingMaxTime = 0,
        AdBuildingSkipTime = 0;   // left of a building that a film speeds up
    int StartDelayFireflyAD = 0;  // of play before fireflies bring offers
    int FBConnectReward = 0, ReplacePiecesReward = 0;
    int LotteryEnergyLimitX = 0, LotteryEnergyLimitY = 0, LotteryEnergyLimitZ = 0;
    int ExtraWorkerDelay = 0;    // how long an extra builder stays
    int EmptySearchPercent = 0;  // chance that a scattered piece lands next to one of its kind
    int FogFocusDelay = 0;       // away after which the camera shows a fog that the player can afford
    int EventWorkshopUpdatePrice = 0;
    float CrystalsToCoins = 0;
    int EnergyToCoins = 0;

    void Reload() override;
};
