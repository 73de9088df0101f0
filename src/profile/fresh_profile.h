// Creates the profile of a new player, and adds to loaded profiles what they lack.
#pragma once
#include "profile/user_profile.h"

struct DefaultProfileBuilder {
    static std::shared_ptr<UserProfile> Create();
    // Adds missing components, and selects the island to play: the last one if it exists, otherwise the main island.
    static void SetupComponents(UserProfile& profile);
};
