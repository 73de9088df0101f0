// Start-up steps for accounts and cloud saves.
#pragma once
#include "core/start_steps.h"

// Creates the services for sign-in and friends. Then waits until the device knows whether the player is signed in, as
// this decides which profile is loaded. If the last player was a guest, waits at most kPatience.
class SocialServiceInitComponent : public AsyncInitComponentBase {
public:
    static constexpr double kPatience = 15;  // In seconds.
    void Execute() override;

private:
    void AskDevice(double waited);
};

// Creates ProfileSnapshotService, which uploads the original of a save that an older version of the game has written.
// Must run before the profile is loaded.
class SnapshotServiceInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
// Creates the services that upload saves. Also checks the server's save, without waiting for the response.
class SyncServiceInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
