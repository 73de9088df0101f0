#include "app/application_initializer.h"
#include "app/reload_steps.h"
#include "app/splash_screen.h"
#include "app/start_graph.h"
#include "board/first_board.h"
#include "board/pending_changes.h"
#include "core/analytics.h"
#include "core/application_timers.h"
#include "core/async_init.h"
#include "core/local_notifications.h"
#include "core/system_processor.h"
#include "economy/constants_data_manager.h"
#include "engine/app/application.h"
#include "engine/base/log.h"
#include "engine/draw/camera.h"
#include "engine/system/culture.h"
#include "engine/system/native.h"
#include "engine/system/time.h"
#include "fields/fogs_data_manager.h"
#include "live/forced_update.h"
#include "live/silent_updates.h"
#include "online/profile_sync.h"
#include "profile/base_information.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "publisher/player_facts.h"
#include "publisher/wickery.h"
#include "ui/ui_manager.h"

ApplicationInitializer& ApplicationInitializer::Launch() {
    auto* object = Scene::Add("[ApplicationInitializer]");
    object->stays = true;
    // Fills the screen with the colour of fog, behind everything else.
    auto* background = object->Add<Camera>();
    background->mask = 0;
    background->depth = -1000;
    background->clear = Color::From("#E4ECFC");
    return *object->Add<ApplicationInitializer>();
}

void ApplicationInitializer::OnStart() {
    Application::Hurry(5);  // Speeds up loading until the board is shown, for at most 5 seconds.
    SplashScreen::Show();
    StartRoutine(HideDeviceSplash());
    StartRoutine(Init());
}

Routine ApplicationInitializer::HideDeviceSplash() {
    co_await NextFrame();  // Waits until the first frame has been drawn.
    co_await EndOfFrame();
    Native::Call("com.ostrivane.vospreygoog.SplashDialog", "Kill");
}

Routine ApplicationInitializer::Init() {
    co_await EndOfFrame();  // Waits until the splash screen has its layout.
    UIService::SetManager(New<QvUIManager>());
    auto start = New<AsyncInitManager>();
    AsyncInitService::SetManager(start);
    AddStartSteps(*start);
    start->Run();
}

namespace {
// Returns null if the game can't be saved. While it is loading, a save would lose whatever isn't loaded yet. While the
// player leaves an island, saving is still possible until LeaveFieldComponent has completed.
Handle<IProfileManager> WholeProfile() {
    const auto start = AsyncInitService::Current();
    const auto leaving = start ? start->GetComponent<LeaveFieldComponent>() : nullptr;
    if (start && (start->IsAllComponentsInited() || (leaving && !leaving->IsCompleted())))
        return ProfileService::Current();
    LogBook::Info("Not saved: the game isn't loaded");
    return nullptr;
}
void Leave(IProfileManager& profile, BackendUploadMode upload) {
    if (const auto updates = SilentUpdateService::Current()) updates->OnStartSucceeded();
    PendingChanges::Finish();
    profile.UploadCurrentProfile(upload);
}
void LeaveStart() {
    if (const auto updates = SilentUpdateService::Current()) updates->OnLeft();
}
}  // namespace

void ApplicationInitializer::OnApplicationPause(bool paused) {
    stopped_time_ = paused ? ECSService::PauseSystems() : nullptr;
    const auto timers = BoardPart<ApplicationTimersComponent>();
    // Must come first: code below asks `timers` how long the game was paused.
    if (timers) timers->OnApplicationPause(paused);
    if (const auto profile = WholeProfile()) {
        auto& play_time = profile->CurrentProfile()->BaseInformation()->PlaytimeCalculation;
        paused ? play_time.Pause() : play_time.Run();
        if (const auto notices = LocalNotificationsService::Current())
            paused ? notices->ScheduleNotifications() : notices->CancelNotifications();
        if (paused) AnalyticsService::Current()->SendSessionEnd();
        if (const auto sites = FakesCounter::Current(); sites && !paused) sites->StartSession();
        if (paused) Leave(*profile, BackendUploadMode::SafeUpload);
    } else if (paused) LeaveStart();
    if (paused) return;
    if (const auto updates = SilentUpdateService::Current()) updates->OnCameBack();
    if (const auto configs = ServerSideConfigService::Current()) configs->UpdateAll();
    if (const auto update = ForcedUpdateService::Current()) update->Check();
    if (const auto sync = ProfileSyncService::Current()) sync->OnGoToForeground();
    if (const auto inbox = WickeryService::Current()) inbox->RestoredFromBackground();
    if (const auto updates = SilentUpdateService::Current(); updates && timers)
        updates->ApplyPendingAndReloadScene(timers->GetTotalSeconds(ApplicationTimersComponent::BACKGROUND_TIME));
    const auto fogs = GameData<FogsDataManager>();
    const auto constants = GameData<ConstantsDataManager>();
    if (timers && fogs && constants &&
        timers->HasPassed(ApplicationTimersComponent::BACKGROUND_TIME, constants->FogFocusDelay))
        fogs->Focus(true);
    Culture::Reread();  // The player may have changed the device's language or region.
    DeviceClock::RereadZone();
}
void ApplicationInitializer::OnApplicationQuit() {
    if (const auto profile = WholeProfile()) {
        Leave(*profile, BackendUploadMode::NoUpload);
        if (const auto notices = LocalNotificationsService::Current()) notices->ScheduleNotifications();
    } else LeaveStart();
}
