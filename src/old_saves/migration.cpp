#include <fmt/format.h>
#include <algorithm>
#include <stdexcept>
#include "engine/base/json.h"
#include "engine/system/time.h"
#include "old_saves/steps.h"
#include "profile/base_information.h"
#include "profile/profile_migration.h"
#include "profile/user_profile.h"

namespace {
template <class Save>
void Do(const Step<Save>& step, Save& save) try {
    step.change(save);
} catch (const std::exception& e) {
    throw std::runtime_error(fmt::format("step {} ({}): {}", step.version, step.what, e.what()));
}

void RawMigrate(int from, Json& document) {
    for (const auto& step : DocumentSteps()) {
        if (step.version < from) continue;
        Do(step, document);
        // If a step has set this mark, the player starts a new game, and this save isn't used.
        if (document.contains("ClearProgress")) return;
    }
}

void Migrate(int from, UserProfile& profile) {
    for (const auto& step : ProfileSteps())
        if (step.version >= from) Do(step, profile);
    profile.BaseInformation()->UpdateTimestamp = DeviceClock::Unix();
    if (!profile.VersionsHistory) profile.VersionsHistory.emplace();
    auto& history = *profile.VersionsHistory;
    if (history.empty()) history.push_back(from);
    history.push_back(UserProfile::PROFILE_VERSION);
}

const bool registered = (ProfileMigration::RawMigrate = RawMigrate, ProfileMigration::Migrate = Migrate, true);
}  // namespace
