// Start-up step that creates the purse. Also runs at each reload of the game.
#pragma once
#include "core/start_steps.h"

class ShopServiceInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
