#pragma once
#include "core/start_steps.h"

// Start-up step: creates the queue of actions that wait for conditions, for example until no window is open
// (core/queue.h). Adds a processor for each class of condition. The main scene starts the queue.
class QueueInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
