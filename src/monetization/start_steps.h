// Start-up steps of ads and purchases.
#pragma once
#include "core/start_steps.h"

class AdvertisingInitComponent : public StepAtOnce {};  // a stand-in until films are built

// Opens the device's store, if it has one, and doesn't wait for it.
class IapInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
class IapRestoreInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
