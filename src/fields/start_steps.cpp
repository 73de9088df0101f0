#include "fields/start_steps.h"
#include "core/content.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"

void GameFieldTilesAssetBundlesInitComponent::Execute() {
    ContentService::Current()->AddBundleToSearch("res_" +
                                                 ProfileService::Current()->CurrentProfile()->CurrentFieldName());
    StepLater::Execute();
}
