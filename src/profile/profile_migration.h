// Migration of old saves to the current version, while they are read. The steps are in old_saves/, since this module
// can't include the features whose data they change.
#pragma once
#include "engine/base/json_fwd.h"

class UserProfile;

// RawMigrate changes the stored document; Migrate then changes the profile that was read from it. `from`: the version
// of the save. Both throw if the save can't be migrated.
struct ProfileMigration {
    static inline void (*RawMigrate)(int from, Json& document) = nullptr;
    static inline void (*Migrate)(int from, UserProfile& profile) = nullptr;
};
