// Start-up steps of this module: each one creates a service. Other modules have steps of their own.
#pragma once
#include "core/async_init.h"

// Base classes of steps. StepAtOnce completes inside Execute(). StepLater completes after Execute() has returned, like
// a step that takes time: this matters for the order of the next steps, see async_init.h.
class StepAtOnce : public AsyncInitComponentBase {
public:
    void Execute() override { Complete(); }
};
class StepLater : public AsyncInitComponentBase {
public:
    void Execute() override;
};

class ContentAndIconManagersInitComponent : public StepAtOnce {  // Creates ContentService and IconService.
public:
    void Execute() override;
};
class EcsSystemProcessorInitComponent : public StepAtOnce {  // Creates ECSSystemProcessor.
public:
    void Execute() override;
};
class AudioServiceInitComponent : public StepAtOnce {
public:
    void Execute() override;
};

// Sets the language: the player's choice, else the device's language, else English.
class LocalizationInitComponent : public StepAtOnce {
public:
    void Execute() override;
};

class IServerTimeProvider;
class SecuredTimeManager;

// Starts the game clock. Completes when a time server has responded, and asks again until then. Completes at once if
// the saved time is still valid, or if there is no time server: then the device's date is used.
class SecuredTimeServiceInitComponent : public AsyncInitComponentBase {
public:
    explicit SecuredTimeServiceInitComponent(std::vector<std::shared_ptr<IServerTimeProvider>> providers)
        : providers_(std::move(providers)) {}
    void Execute() override;
    Signal<> OnRetry, OnSuccess, OnFailure;
    Signal<double> OnRetryScheduled;  // In seconds, until the next attempt.

private:
    void SyncWithServer(double delay);
    void OnSynced(bool ok);
    std::vector<std::shared_ptr<IServerTimeProvider>> providers_;
    std::shared_ptr<SecuredTimeManager> clock_;
};
