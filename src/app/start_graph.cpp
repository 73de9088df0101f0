#include "app/start_graph.h"
#include "app/game_data_init.h"
#include "app/piece_type_init.h"
#include "app/queue_init.h"
#include "app/reload_steps.h"
#include "app/scene_loaders.h"
#include "economy/start_steps.h"
#include "fields/start_steps.h"
#include "live/server_time.h"
#include "live/silent_updates.h"
#include "live/start_steps.h"
#include "monetization/start_steps.h"
#include "online/start_steps.h"
#include "profile/start_steps.h"
#include "publisher/start_steps.h"
#include "ui/start_steps.h"
#include "ui/ui_manager.h"

namespace {
// Opens the window that says that no time server responds. Returns false while that isn't possible, since windows or
// texts aren't loaded yet.
bool TellThatTimeIsUnknown(const AsyncInitManager& start) {
    const auto ui = UIService::Current();
    if (!ui || !start.IsCompleted<LocalizationInitComponent>() ||
        !start.IsCompleted<LocalAssetBundlesCacheInitComponent>())
        return false;
    ui->ShowWindow("TimeSyncWindow");
    if (const auto updates = SilentUpdateService::Current()) updates->IgnoreThisStart();
    return true;
}
}  // namespace

void AddStartSteps(AsyncInitManager& start) {
    start.Add<OwnDeviceInitComponent>();
    start.Add<DeepLinkInitComponent>();
    start.Add<InternetMonitorInitComponent>();
    start.Add<KvoSdkTolmMessageHandlerInitComponent>();
    start.Add<ContentAndIconManagersInitComponent>();
    start.Add<EcsSystemProcessorInitComponent>();
    start.Add<AudioServiceInitComponent>();
    start.Add<LocalizationInitComponent>();
    start.Add<UIInitProgressListenerComponent>();
    start.Add<WickeryInitComponent>().After<SecuredTimeServiceInitComponent, GameDataInitComponent>();
    start.Add<LocalAssetBundlesCacheInitComponent>().After<ContentAndIconManagersInitComponent>();
    start.Add<RemoteAssetBundlesCacheInitComponent>()
        .After<LocalAssetBundlesCacheInitComponent, GameDataInitComponent>();
    start.Add<SilentLoadAssetBundlesInitComponent>().After<QueueInitComponent, RemoteAssetBundlesCacheInitComponent>();
    start.Add<ServerSideConfigInitComponent>().After<InternetMonitorInitComponent>();
    start.Add<SilentUpdateInitComponent>().After<ServerSideConfigInitComponent>();
    start.Add<PieceTypeInitComponent>().After<LocalAssetBundlesCacheInitComponent>();
    start.Add<AnalyticsInitComponent>().After<PieceTypeInitComponent>();
    start.Add<ShopServiceInitComponent>().After<PieceTypeInitComponent, SilentUpdateInitComponent>();
    start.Add<KvoSdkGdprInitComponent>().After<KvoSdkTolmMessageHandlerInitComponent>();
    start.Add<AdvertisingInitComponent>().After<KvoSdkGdprInitComponent, GameDataInitComponent>();
    auto& clock = start.Add<SecuredTimeServiceInitComponent>(ServerTimeProviders());
    clock.After<KvoSdkGdprInitComponent>();
    clock.OnFailure.Connect(
        &start, [steps = Handle(&start), told = false]() mutable { told = told || TellThatTimeIsUnknown(*steps); });
    start.Add<ProfileInitComponent>()
        .After<SecuredTimeServiceInitComponent, PieceTypeInitComponent, SnapshotServiceInitComponent,
               SocialServiceInitComponent, SilentUpdateInitComponent, ShowLoadingWindowInitComponent>();
    start.Add<QueueInitComponent>().After<ProfileInitComponent>();
    start.Add<SyncServiceInitComponent>().After<ProfileInitComponent, SocialServiceInitComponent>();
    start.Add<SnapshotServiceInitComponent>();
    start.Add<GameDataInitComponent>()
        .After<GameFieldTilesAssetBundlesInitComponent, ProfileInitComponent, ShopServiceInitComponent>();
    start.Add<GameFieldTilesAssetBundlesInitComponent>()
        .After<ProfileInitComponent, LocalAssetBundlesCacheInitComponent>();
    start.Add<LocalizationAssetBundlesInitComponent>()
        .After<LocalAssetBundlesCacheInitComponent, ContentAndIconManagersInitComponent, LocalizationInitComponent>();
    start.Add<SocialServiceInitComponent>()
        .After<KvoSdkTolmMessageHandlerInitComponent, LocalAssetBundlesCacheInitComponent>();
    start.Add<UIServiceInitComponent>().After<LocalAssetBundlesCacheInitComponent>();
    start.Add<NotificationServiceInitComponent>().After<ProfileInitComponent>();
    start.Add<IapInitComponent>()
        .After<KvoSdkTolmMessageHandlerInitComponent, LocalizationInitComponent, ProfileInitComponent>();
    start.Add<IapRestoreInitComponent>().After<IapInitComponent>();
    start.Add<ForcedUpdateInitComponent>()
        .After<UIServiceInitComponent, ServerSideConfigInitComponent, ProfileInitComponent>();
    start.Add<ShowLoadingWindowInitComponent>().After<LocalAssetBundlesCacheInitComponent, LocalizationInitComponent>();
    start.Add<MainSceneLoaderComponent>()
        .After<LocalAssetBundlesCacheInitComponent, SyncServiceInitComponent, GameFieldTilesAssetBundlesInitComponent,
               GameDataInitComponent, LocalizationInitComponent, ProfileInitComponent,
               SecuredTimeServiceInitComponent>();
}

namespace {
// Reloads the game. Call after LeaveFieldComponent has saved the old island.
void LoadAnew(AsyncInitManager& start, const std::string& field, bool change_language) {
    start.Add<StopAndClearQueueInitComponent>().After<LeaveFieldComponent>();
    start.Add<ShowLoadingWindowInitComponent>().After<StopAndClearQueueInitComponent>();
    start.Add<ResetWindowsInitComponent>().After<ShowLoadingWindowInitComponent>();
    start.Add<ReloadSceneLoaderComponent>().After<ResetWindowsInitComponent>();
    start.Add<CleanupForReloadInitComponent>().After<ReloadSceneLoaderComponent>();
    start.Add<InternetMonitorInitComponent>().After<CleanupForReloadInitComponent>();
    start.Add<ContentAndIconManagersInitComponent>().After<CleanupForReloadInitComponent>();
    start.Add<RemoteAssetBundlesCacheInitComponent>()
        .After<LocalAssetBundlesCacheInitComponent, GameDataInitComponent>();
    start.Add<SilentLoadAssetBundlesInitComponent>().After<QueueInitComponent, RemoteAssetBundlesCacheInitComponent>();
    start.Add<ServerSideConfigInitComponent>().After<InternetMonitorInitComponent>();
    start.Add<ShopServiceInitComponent>().After<CleanupForReloadInitComponent>();
    start.Add<ProfileInitComponent>(field).After<CleanupForReloadInitComponent, ServerSideConfigInitComponent>();
    start.Add<QueueInitComponent>().After<ProfileInitComponent>();
    start.Add<GameFieldTilesAssetBundlesInitComponent>()
        .After<ContentAndIconManagersInitComponent, ProfileInitComponent>();
    start.Add<GameDataInitComponent>()
        .After<ProfileInitComponent, GameFieldTilesAssetBundlesInitComponent, ShopServiceInitComponent>();
    start.Add<WickeryInitComponent>().After<SecuredTimeServiceInitComponent, GameDataInitComponent>();
    start.Add<NotificationServiceInitComponent>().After<ProfileInitComponent>();
    start.Add<MainSceneLoaderComponent>().After<GameFieldTilesAssetBundlesInitComponent, GameDataInitComponent>();
    start.Add<LocalizationAssetBundlesInitComponent>()
        .After<ContentAndIconManagersInitComponent, LocalizationInitComponent>();
    if (change_language) start.Add<LocalizationInitComponent>().After<ProfileInitComponent>();
    start.Run();
}
}  // namespace

void ReloadScene(const std::string& field, bool change_language) {
    const auto start = AsyncInitService::Current();
    if (!start || !start->IsAllComponentsInited()) return;
    start->Add<CloseForeignWindowsComponent>();
    start->Add<LeaveFieldComponent>(field).After<CloseForeignWindowsComponent>();
    start->Run(Always{[field, change_language] {
        const auto start = AsyncInitService::Current();
        if (start->GetComponent<LeaveFieldComponent>()->HasLeft()) LoadAnew(*start, field, change_language);
    }});
}
