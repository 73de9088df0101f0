// Start-up steps of the publisher's services.
#pragma once
#include "core/start_steps.h"

class InternetMonitorInitComponent : public StepAtOnce {  // whether the device is online (core/internet_monitor.h)
public:
    void Execute() override;
};
class KvoSdkTolmMessageHandlerInitComponent : public StepAtOnce {  // from now on the platform is heard
public:
    void Execute() override;
};
class KvoSdkGdprInitComponent : public StepAtOnce {  // and told what the player agreed to (consent.h)
public:
    void Execute() override;
};
class KvoSdkBrandingInitComponent : public AsyncInitComponentBase {  // waits for the publisher's own pictures, if added
public:
    void Execute() override;

private:
    void OnBrandingCompleteNotification(const std::string&) { Complete(); }
};
class AnalyticsInitComponent : public StepAtOnce {  // reports (analytics.h)
public:
    void Execute() override;
};
class WickeryInitComponent : public StepAtOnce {  // letters to the player (wickery.h)
public:
    void Execute() override;
};
