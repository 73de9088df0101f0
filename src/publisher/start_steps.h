// Start-up steps of the publisher's services. Stand-ins until they are built: no inbox, and nothing is reported.
#pragma once
#include "core/start_steps.h"

class KvoSdkTolmMessageHandlerInitComponent : public StepAtOnce {};
class KvoSdkGdprInitComponent : public StepAtOnce {};
class AnalyticsInitComponent : public StepAtOnce {};
class WickeryInitComponent : public StepAtOnce {};
