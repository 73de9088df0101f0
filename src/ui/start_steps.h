// Start-up steps of the windows.
#pragma once
#include "core/start_steps.h"

class UIServiceInitComponent : public StepAtOnce {};

// Complete when the windows of the start are made, which the main scene asks for.
class UIInitProgressListenerComponent : public AsyncInitComponentBase {
public:
    void Execute() override;
    float Progress() const override { return IsCompleted() ? 1 : made_; }
    float Weight() const override { return 10; }

private:
    float made_ = 0;
};

class ShowLoadingWindowInitComponent : public AsyncInitComponentBase {
public:
    void Execute() override;  // complete as soon as nothing else is seen
};
