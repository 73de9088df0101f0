// Start-up steps that load the profile.
#pragma once
#include <string>
#include "core/start_steps.h"

// Runs first. If the saves were copied from another device, they get new ids, so that the server can tell the two
// devices apart.
class OwnDeviceInitComponent : public StepAtOnce {
public:
    void Execute() override;
};

// Loads the profile of the active slot.
// - If the save is damaged, everything readable is used. The damaged files are kept under another name.
// - If even its islands or balances are unreadable, a new game begins, and the player is told. The damaged files are
//   kept, too.
// - If the save comes from a newer version of the game, it isn't changed: a message asks the player to update the game,
//   and the start-up ends here.
class ProfileInitComponent : public AsyncInitComponentBase {
public:
    explicit ProfileInitComponent(std::string field = {}) : field_(std::move(field)) {}
    void Execute() override;

private:
    std::string field_;  // The island to play. Empty: the last one.
};
