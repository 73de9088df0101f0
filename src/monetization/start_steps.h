// Start-up steps of ads and purchases. Stand-ins until these features are built.
#pragma once
#include "core/start_steps.h"

class AdvertisingInitComponent : public StepAtOnce {};
class IapInitComponent : public StepAtOnce {};
class IapRestoreInitComponent : public StepAtOnce {};
