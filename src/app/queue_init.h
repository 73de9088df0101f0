#pragma once
#include "core/start_steps.h"

// Start-up step: creates the queue of actions that wait for a calm moment (core/queue.h), with a processor for each
// class of condition. The main scene starts the queue.
class QueueInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
