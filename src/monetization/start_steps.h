// Start-up steps for video ads and purchases.
#pragma once
#include "core/start_steps.h"

// Connects to the device's service for video ads, if it has one.
class AdvertisingInitComponent : public StepAtOnce {
public:
    void Execute() override;
};

// Connects to the device's store, if it has one. Doesn't wait until the store is open.
class IapInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
// From this step on, the player gets purchases that are pending or that the store reports (RestoredPurchasesProvider).
class IapRestoreInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
