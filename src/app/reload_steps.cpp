#include "app/reload_steps.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/pending_changes.h"
#include "core/event_games.h"
#include "core/game_data.h"
#include "core/internet_monitor.h"
#include "core/local_notifications.h"
#include "core/queue.h"
#include "core/system_processor.h"
#include "economy/purse.h"
#include "engine/base/holds.h"
#include "engine/scene/tween.h"
#include "live/deep_links.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "publisher/wickery.h"
#include "trade/orders.h"
#include "ui/ui_manager.h"

namespace {
// Windows that CloseForeignWindowsComponent leaves open: those of the main screen, and those that are shown in front of
// all others.
const std::vector<std::string> kKeptWindows{"MainWindow",         "ResourcePanelWindow",  "WaitWindow",
                                            "SettingsWindow",     "SaveWindow",           "MessageWindow",
                                            "MessageSetWindow",   "ChooseLanguageWindow", "CompensationWindow",
                                            "TutorialHintWindow", "TutorialMessageWindow"};

void CloseAll(const std::vector<std::string>& windows, const Later<>& on_closed) {
    const auto left = std::make_shared<std::size_t>(windows.size() + 1);
    const Later<> closed = Always{[left, on_closed] {
        if (--*left == 0) on_closed();
    }};
    for (auto& window : windows) UIService::Current()->CloseWindow(window, closed);
    closed();
}
}  // namespace

void CloseForeignWindowsComponent::Execute() {
    auto windows = UIService::Current()->ShowedWindows();
    std::erase_if(windows, [](auto& window) { return Holds(kKeptWindows, window); });
    CloseAll(windows, {this, [this] { Complete(); }});
}

void LeaveFieldComponent::Execute() {
    const auto profile = ProfileService::Current();
    if (profile && !profile->ReadOnly()) {
        const auto here = profile->CurrentProfile()->PlayedFieldName();
        PendingChanges::Finish();
        const auto notices = LocalNotificationsService::Current();
        // Schedule notifications now: the timers of this island are unknown while the player is on another one.
        if (notices) notices->ScheduleNotifications();
        profile->ToggleField(field_);
        // Upload at once, as the player may quit while the next island is loading.
        profile->UploadCurrentProfile(BackendUploadMode::ForceUpload,
                                      {this, [this](const std::string& error) { has_left_ = error.empty(); }});
        if (!has_left_) {
            profile->ToggleField(here);
            if (notices) notices->CancelNotifications();
            profile->TellNotSaved();
        }
    }
    Complete();
}

void StopAndClearQueueInitComponent::Execute() {
    QueueService::Current()->StopAndClear();
    Complete();
}

void ResetWindowsInitComponent::Execute() {
    // LauncherWindow is the loading screen, which covers all others.
    UIService::Current()->CloseAllBut("LauncherWindow");
    Complete();
}

void CleanupForReloadInitComponent::Execute() {
    Tween::KillAll();
    BoardService::SetManager(nullptr);
    GameDataService::SetManager(nullptr);
    PurseService::SetManager(nullptr);
    EventGamesService::SetManager(nullptr);
    OrderRushService::SetManager(nullptr);
    ECSService::SystemProcessor().Clear();  // Stops all systems of the old board.
    InternetMonitorService::SetManager(nullptr);
    WickeryService::SetManager(nullptr);
    LocalNotificationsService::SetManager(nullptr);
    if (const auto links = DeepLinkService::Current()) links->Stop();
    Complete();
}
