#pragma once
#include "core/start_steps.h"

// Makes the queue of deferred actions, with everybody who knows whether a condition holds. The main scene starts it.
class QueueInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
