// Short way to the player's profile.
#pragma once
#include "profile/profile_service.h"

inline Handle<UserProfile> CurrentProfile() {  // Null until the profile is loaded.
    const auto profiles = ProfileService::Current();
    return profiles ? profiles->CurrentProfile() : nullptr;
}
