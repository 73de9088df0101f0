// Numbers that designers tune, from configs/constants.data. Numbers that are missing in the table keep their value.
#pragma once
#include "core/game_data.h"

class ConstantsDataManager : public Component<ConstantsDataManager, DataManager> {
public:
    // All times are in seconds.
    int MarketUpdateDelay = 0, MarketUpdatePrice = 0;
    // The player levels from which there are fireflies, events and video ads.
    int StartLevelFirefly = 0, StartLevelEventGame = 0, StartLevelAD = 0;
    int MaxOrders = 0;  // How many orders can be open at the same time.
    // If a timer has at most this time left, completing it early is free.
    int FreeTimeLimit = 0;
    float HourBasePrice = 1, DayBasePrice = 1;              // Prices for skipping an hour or a day.
    int EnergyRefillDelay = 0, EventEnergyRefillDelay = 0;  // Time per point of energy.
    // If a pack of energy costs at least this percentage of the full pack's price, buying it raises the later prices.
    int EnergyPriceAddPercent = 0;
    int EnergyPriceResetDelay = 0, EventEnergyPriceResetDelay = 0;
    int DelayToClaimFreeEnergy = 0;
    int MergeHintMinimalEffectiveness = 0, MergeHintMinimalLevel = 0;
    int EventLastChanceDelay = 0;
    // If a building has between AdBuildingMinTime and AdBuildingMaxTime left, a video ad shortens it by
    // AdBuildingSkipTime.
    int AdBuildingMinTime = 0, AdBuildingMaxTime = 0, AdBuildingSkipTime = 0;
    // Fireflies offer video ads only this long after the board was loaded, or the game came back from the background.
    int StartDelayFireflyAD = 0;
    int FBConnectReward = 0, ReplacePiecesReward = 0;
    int LotteryEnergyLimitX = 0, LotteryEnergyLimitY = 0, LotteryEnergyLimitZ = 0;
    int ExtraWorkerDelay = 0;  // How long an extra builder stays.
    // Chance, in percent, that a scattered piece lands beside one of its type.
    int EmptySearchPercent = 0;
    // If the game was in the background for at least this time, the camera then shows a fog that the player can afford.
    int FogFocusDelay = 0;
    int EventWorkshopUpdatePrice = 0;
    float CrystalsToCoins = 0;
    int EnergyToCoins = 0;

    void Reload() override;
};
