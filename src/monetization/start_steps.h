// Start-up steps of ads and purchases.
#pragma once
#include "core/start_steps.h"

// Offers videos, if this device has any.
class AdvertisingInitComponent : public StepAtOnce {
public:
    void Execute() override;
};

// Opens the device's store, if it has one, and doesn't wait for it.
class IapInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
class IapRestoreInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
