// Start-up steps of the windows.
#pragma once
#include "core/start_steps.h"

class UIServiceInitComponent : public StepAtOnce {};

// Complete when the windows of the start are made, which the main scene asks for.
class UIInitProgressListenerComponent : public AsyncInitComponentBase {
public:
    void Execute() override;
};

class ShowLoadingWindowInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
