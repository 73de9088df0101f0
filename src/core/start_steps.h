// The start-up steps of the core: each installs a service. Steps of features stand in their own folders.
#pragma once
#include "core/async_init.h"

// For features that aren't built yet. What others wait for as if it took time takes a frame.
class StepAtOnce : public AsyncInitComponentBase {
public:
    void Execute() override { Complete(); }
};
class StepLater : public AsyncInitComponentBase {
public:
    void Execute() override;
};

class InternetMonitorInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
class ContentAndIconManagersInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
class EcsSystemProcessorInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
class AudioServiceInitComponent : public StepAtOnce {
public:
    void Execute() override;
};

// Picks the language: the one chosen before, else the device's, else English.
class LocalizationInitComponent : public StepAtOnce {
public:
    void Execute() override;
};

class IServerTimeProvider;
class SecuredTimeManager;

// Completes once the game clock can be trusted. Until a server answers it asks again and again; where there is none to
// ask, the device's own clock is believed.
class SecuredTimeServiceInitComponent : public AsyncInitComponentBase {
public:
    explicit SecuredTimeServiceInitComponent(std::vector<std::shared_ptr<IServerTimeProvider>> providers)
        : providers_(std::move(providers)) {}
    void Execute() override;
    Signal<> OnRetry, OnSuccess, OnFailure;
    Signal<double> OnRetryScheduled;  // in so many seconds

private:
    void SyncWithServer(double delay);
    void OnSynced(bool ok);
    std::vector<std::shared_ptr<IServerTimeProvider>> providers_;
    std::shared_ptr<SecuredTimeManager> clock_;
};
