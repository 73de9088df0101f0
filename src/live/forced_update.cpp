#include "live/forced_update.h"
#include "core/addresses.h"
#include "core/localization.h"
#include "engine/system/native.h"
#include "live/server_configs.h"
#include "live/start_steps.h"
#include "ui/message.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"

namespace {
constexpr auto QUEUE_ID = "ForcedUpdate", kPicture = "ui_update";
constexpr int kHour = 3600;
// When the player was last asked to update, in Unix seconds. Null if they weren't asked in this run of the game.
std::optional<std::int64_t> last_notify_time;

void VisitStore() {
    if (const auto& store = Addresses::Get().Store; !store.empty()) Native::Side().OpenUrl(store);
}

void ShowUpdateMessage(bool force) {
    const std::int64_t now = DeviceClock::Unix();
    if (!force) {
        if (last_notify_time && std::abs(now - *last_notify_time) < kHour) return;
        last_notify_time = now;
    }
    const auto text = [](const std::string& part) { return LocalizationService::Get("window.forced.update." + part); };
    const std::string kind = force ? "force" : "notify";
    Message message{.Title = text(kind + ".title"),
                    .Text = text(kind + ".message"),
                    .Content = kPicture,
                    .IsShine = true,
                    .ShineSize = 520,
                    .AcceptLabel = text("btn.update")};
    if (force) {
        message.ProhibitClose = true;
        message.OnAcceptNow = Always{&VisitStore};
    } else {
        message.CancelLabel = text("btn.cancel");
        message.OnAccept = Always{&VisitStore};
        message.OnCancel = Message::Nothing();
        // When the player closes this message, the hour until the next one starts again.
        message.OnClosePermanent = Always{[] { last_notify_time = DeviceClock::Unix(); }};
    }
    message.Show();
}
// Closes the message that demands an update, if it is shown. Needed if the server supports this version again: the
// player can't close the message.
void CloseForcedMessage() {
    const auto ui = UIService::Current();
    const auto* message = ui ? ui->GetShowedModel<Message>() : nullptr;
    if (message && message->Content == kPicture && message->ProhibitClose) ui->CloseWindow(Message::kWindow);
}
}  // namespace

void ForcedUpdateManager::Init() {
    ServerSideConfigService::Current()->ForcedUpdate->OnDataReceived.Connect(this, &ForcedUpdateManager::Check);
    Check();
}

void ForcedUpdateManager::Check() {
    const auto configs = ServerSideConfigService::Current();
    const auto* versions = configs ? configs->ForcedUpdate->Data() : nullptr;
    const auto is_set = [](const std::string& version) { return !version.empty() && version != "0"; };
    if (!versions) return;
    const auto number = &QvProjectVersionSettings::VersionToLong;
    const auto current = number(QvVersion::Get().ProductionVersion());
    const bool are_both_set = is_set(versions->ForceVersion) && is_set(versions->NotifyVersion);
    if (are_both_set && current < number(versions->ForceVersion)) return ScheduleMessage(true);
    CloseForcedMessage();
    if (are_both_set && current < number(versions->NotifyVersion)) ScheduleMessage(false);
    else if (const auto queue = QueueService::Current()) queue->RemoveAction(QUEUE_ID);
}

void ForcedUpdateManager::ScheduleMessage(bool force) {
    if (QueueService::Current())
        DefaultSafeQueueBuilder::BuildAndRun(QUEUE_ID, SafeQueuePriority::DEFAULT, true,
                                             Always{[force] { ShowUpdateMessage(force); }});
}

void ForcedUpdateInitComponent::Execute() {
    const auto update = New<ForcedUpdateManager>();
    ForcedUpdateService::SetManager(update);
    update->Init();
    Complete();
}
