// Migration steps: what each version changed in the save format. An old save runs through all steps from its own
// version on: first through those that change the stored JSON document (document_steps.cpp), then through those that
// change the loaded profile (profile_steps.cpp). New steps must change the document: the profile's classes can read
// only the current format.
//
// Steps are frozen: a later change of a class must not change what an old step writes. Steps skip parts that a save
// lacks. They throw if a part can't be read; the save file then stays as it is.
#pragma once
#include <span>
#include <string_view>
#include "engine/base/json_fwd.h"

class UserProfile;

template <class Save>
struct Step {
    int version;            // PROFILE_VERSION before the change. Applied to saves of this version and all older ones.
    std::string_view what;  // Short description for the log.
    void (*change)(Save& save);
};

// Returns true if the steps are sorted by version, and all are older than `today`, the PROFILE_VERSION.
template <class Save, std::size_t n>
consteval bool InOrder(const Step<Save> (&steps)[n], int today) {
    for (std::size_t i = 1; i < n; ++i)
        if (steps[i - 1].version >= steps[i].version) return false;
    return steps[n - 1].version < today;
}

std::span<const Step<Json>> DocumentSteps();
std::span<const Step<UserProfile>> ProfileSteps();
