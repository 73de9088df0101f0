// Saves of earlier games are brought to today's form while they are read. The steps stand in old_saves/, above the
// features whose records they change.
#pragma once
#include "engine/base/json_fwd.h"

class UserProfile;

// Every save goes through RawMigrate as the document that was stored, and then through Migrate as the profile that was
// read from it. Both start at the version that it was saved in, and throw when it is past mending.
struct ProfileMigration {
    static inline void (*RawMigrate)(int from, Json& document) = nullptr;
    static inline void (*Migrate)(int from, UserProfile& profile) = nullptr;
};
