// What each version of the game changed in saves, as a step from it to the next one. A save goes through all steps from
// its own version on: through those of the document first (document_steps.cpp), before any class reads it, then through
// those of the profile (profile_steps.cpp). New steps belong to the document: the classes of today read only today's
// form.
//
// Steps are frozen: a later change of a class must not change what an old step writes. What a save lacks is passed
// over; what can't be understood throws, and the save stays on disk as it is.
#pragma once
#include <span>
#include <string_view>
#include "engine/base/json_fwd.h"

class UserProfile;

template <class Save>
struct Step {
    int version;            // of the saves that it mends, and of all older ones
    std::string_view what;  // for whoever reads the log, or this table
    void (*change)(Save& save);
};

// In order, and all of them before today's form.
template <class Save, std::size_t n>
consteval bool InOrder(const Step<Save> (&steps)[n], int today) {
    for (std::size_t i = 1; i < n; ++i)
        if (steps[i - 1].version >= steps[i].version) return false;
    return steps[n - 1].version < today;
}

std::span<const Step<Json>> DocumentSteps();
std::span<const Step<UserProfile>> ProfileSteps();
