#include "fields/start_steps.h"
#include "core/asset_bundles.h"
#include "core/content.h"
#include "profile/field_names.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"

void GameFieldTilesAssetBundlesInitComponent::Execute() {
    const std::string field = ProfileService::Current()->CurrentProfile()->NextFieldName();
    ContentService::Current()->AddBundleToSearch("res_" + field);
    const auto bundles = QvAssetBundleService::Current();
    if (!bundles) return StepLater::Execute();
    for (const auto other : GameFieldNames::All)
        if (other != field) bundles->UnloadCachedBundle("graphics_" + std::string(other));
    // The start-up continues even if the bundle can't be loaded.
    bundles->LoadAll({"graphics_" + field}, {this, [this] { StepLater::Execute(); }});
}
