// Start-up steps for the windows.
#pragma once
#include "core/start_steps.h"

class UIServiceInitComponent : public StepAtOnce {};

// Completes when all windows of QvUIManager::Init() have been created. The main scene calls Init().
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
    void Execute() override;  // Opens the loading screen, and completes when it covers everything.
};
