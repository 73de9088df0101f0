// Start-up steps of the publisher's services.
#pragma once
#include "core/start_steps.h"

class InternetMonitorInitComponent : public StepAtOnce {  // Creates InternetMonitorService.
public:
    void Execute() override;
};
// Starts to deliver notifications from the platform (bridge/message_pump.h).
class KvoSdkTolmMessageHandlerInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
// Starts to pass on the player's consent to advertising (consent.h).
class KvoSdkGdprInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
// Shows the publisher's intro and waits for its end. The game doesn't use this step at present.
class KvoSdkBrandingInitComponent : public AsyncInitComponentBase {
public:
    void Execute() override;

private:
    void OnBrandingCompleteNotification(const std::string&) { Complete(); }
};
class AnalyticsInitComponent : public StepAtOnce {  // Starts to send reports (analytics.h).
public:
    void Execute() override;
};
class WickeryInitComponent : public StepAtOnce {  // Creates the inbox (wickery.h).
public:
    void Execute() override;
};
