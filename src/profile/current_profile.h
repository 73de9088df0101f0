// The player's profile, for all code that only looks into it.
#pragma once
#include "profile/profile_service.h"

inline Handle<UserProfile> CurrentProfile() {  // none before it is loaded
    const auto profiles = ProfileService::Current();
    return profiles ? profiles->CurrentProfile() : nullptr;
}
