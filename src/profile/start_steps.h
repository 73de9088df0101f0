// Start-up steps that bring the profile.
#pragma once
#include <string>
#include "core/start_steps.h"

// Before anything else: is this the device that all of this was saved on?
class OwnDeviceInitComponent : public StepAtOnce {
public:
    void Execute() override;
};

// Of a damaged save all that can be read is played on; of one without islands or balances nothing, and a new game
// begins, which tells the player so. Either way the files are kept aside. A save of a newer game is left alone: the
// player reads that the game needs an update, and the start ends here.
class ProfileInitComponent : public AsyncInitComponentBase {
public:
    explicit ProfileInitComponent(std::string field = {}) : field_(std::move(field)) {}
    void Execute() override;

private:
    std::string field_;  // to be played from now on; empty: the one that was
};
