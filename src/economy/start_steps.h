// Start-up step of the economy: the purse opens with the game, and anew with each board.
#pragma once
#include "core/start_steps.h"

class ShopServiceInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
