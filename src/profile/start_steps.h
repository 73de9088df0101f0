// Start-up step that loads the profile. A stand-in until it is built: every game is a new one.
#pragma once
#include <string>
#include "core/start_steps.h"

class ProfileInitComponent : public StepLater {
public:
    explicit ProfileInitComponent(std::string field = {}) : field_(std::move(field)) {}

private:
    std::string field_;  // to be played from now on; empty: the one that was
};
