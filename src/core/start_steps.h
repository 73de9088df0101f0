// The start-up steps of the core: each installs a service. Steps of features stand in their own folders.
#pragma once
#include "core/async_init.h"

// A step that is over when its Execute is, and one that takes a frame, because others wait for it as if it took time.
// By themselves they do nothing.
class StepAtOnce : public AsyncInitComponentBase {
public:
    void Execute() override { Complete(); }
};
class StepLater : public AsyncInitComponentBase {
public:
    void Execute() override;
};

class ContentAndIconManagersInitComponent : public StepAtOnce {  // templates and pictures by their names (content.h)
public:
    void Execute() override;
};
class EcsSystemProcessorInitComponent : public StepAtOnce {  // what runs once a frame (system_processor.h)
public:
    void Execute() override;
};
class AudioServiceInitComponent : public StepAtOnce {  // sounds and music (audio_service.h)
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
