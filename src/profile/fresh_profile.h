// The profile of a new player, and what a stored one may lack.
#pragma once
#include "profile/user_profile.h"

struct DefaultProfileBuilder {
    static std::shared_ptr<UserProfile> Create();
    static void SetupComponents(UserProfile& profile);  // adds what is missing, and chooses the island to be played
};
