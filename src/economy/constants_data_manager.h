// Single numbers that designers tune, from configs/constants.data.
#pragma once
#include "core/game_data.h"

class ConstantsDataManager : public Component<ConstantsDataManager, DataManager> {
public:
    int FogFocusDelay = 0;        // seconds away after which the camera shows a fog that the player can afford
    int StartDelayFireflyAD = 0;  // seconds of play before fireflies bring offers
    int FreeTimeLimit = 0;        // the last seconds of a timer cost nothing
    float HourBasePrice = 1;      // what skipping an hour costs
    float DayBasePrice = 1;
    int EmptySearchPercent = 0;  // chance that a scattered piece lands next to one of its kind

    void Reload() override;
};
