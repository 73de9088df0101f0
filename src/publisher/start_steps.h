// Start-up steps of the publisher's services.
#pragma once
#include "core/start_steps.h"

class KvoSdkTolmMessageHandlerInitComponent : public StepAtOnce {  // from now on the platform is heard
public:
    void Execute() override;
};
class KvoSdkGdprInitComponent : public StepAtOnce {  // and told what the player agreed to (consent.h)
public:
    void Execute() override;
};
class AnalyticsInitComponent : public StepAtOnce {  // reports (analytics.h)
public:
    void Execute() override;
};
class WickeryInitComponent : public StepAtOnce {  // letters to the player (wickery.h)
public:
    void Execute() override;
};
