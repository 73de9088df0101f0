#pragma once
#include "core/start_steps.h"

// Makes the hub of design data and lets its managers load, in the order in which they build on each other.
class GameDataInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
