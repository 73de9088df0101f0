// Start-up steps of accounts and cloud saves.
#pragma once
#include "core/start_steps.h"

// Before the profile is loaded: who is signed in decides which one that is. Waits until the device can tell, but a
// guest's game doesn't wait long.
class SocialServiceInitComponent : public AsyncInitComponentBase {
public:
    static constexpr double kPatience = 15;  // seconds
    void Execute() override;

private:
    void AskDevice(double waited);
};

class SnapshotServiceInitComponent : public StepAtOnce {  // before any profile is brought to a newer form
public:
    void Execute() override;
};
class SyncServiceInitComponent : public StepAtOnce {  // asks the server, and waits for no answer
public:
    void Execute() override;
};
