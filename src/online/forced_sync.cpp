#include "online/forced_sync.h"
#include <algorithm>
#include "core/localization.h"
#include "core/queue_conditions.h"
#include "engine/scene/tween.h"
#include "online/account_islands.h"
#include "ui/message.h"
#include "ui/safe_queue.h"
#include "ui/waiting.h"

static constexpr auto kPatience = "ForceProfileSync patience";

void ForceProfileSyncComponent::OnRegisterEntity(ECSEntity&) {
    const auto sync = ProfileSyncService::Current();
    if (!sync) return;
    sync->OnSyncStatusChangedEvent.Connect(this, &ForceProfileSyncComponent::UpdateQueue);
    if (const auto internet = InternetMonitorService::Current())
        internet->OnStateChange.Connect(this, &ForceProfileSyncComponent::OnInternet);
    UpdateQueue(sync->GetSyncStatus());
    const auto islands = AccountIslandsService::Current();
    if (!islands) return;
    islands->TellSignedOut();
    islands->GoOnSigningIn();
}

void ForceProfileSyncComponent::UpdateQueue(ProfileSyncState state) {
    const auto login = LoginController::Current();
    if (!login || login->IsInProgress()) return;
    Tween::Kill(this);
    const auto queue = QueueService::Current();
    const auto islands = AccountIslandsService::Current();
    if (state == ProfileSyncState::DataAvailable && !(islands && islands->WaitsForUpdate())) Offer(0);
    else if (queue) queue->RemoveAction(QUEUE_ID);
    if (state == ProfileSyncState::Error) {
        delay_ = std::min(delay_ + RETRY_DELAY, RETRY_DELAY_MAX);
        Retry();
    } else if (state != ProfileSyncState::Loading) delay_ = 0;
    if (state != ProfileSyncState::Loading) EndWaiting();
}

// Once she is there: her first touch asks the server anew, and until then all that it said grows old.
void ForceProfileSyncComponent::Offer(double after) {
    const auto offer = [this] {
        const auto islands = AccountIslandsService::Current();
        if (islands && islands->IsAway()) Offer(1);
        else if (islands) islands->ShowSyncDialog();
    };
    const auto queue = QueueService::Current();
    if (!queue) return;
    const auto question = DefaultSafeQueueBuilder::Build(QUEUE_ID, SafeQueuePriority::DEFAULT, {this, offer});
    question->AddCondition(ElapsedTimeQueueConditionComponent(after));
    queue->AddAction(question, true);
}

void ForceProfileSyncComponent::WaitForAnswer(Later<bool> is_only_island) {
    waiting_.push_back(std::move(is_only_island));
    Waiting{}.Show();
    Tween(this).Tagged(kPatience).RealTime().Wait(PATIENCE).Call([this] { EndWaiting(); });
}
void ForceProfileSyncComponent::EndWaiting() {
    if (waiting_.empty()) return;
    Tween::Kill(kPatience);
    const bool is_silent = ProfileSyncService::Current()->GetSyncStatus() != ProfileSyncState::DataAvailable;
    bool may_have = LoginService::IsAnybodyIn() && !LoginService::ChooseNow();
    Waiting::Hide();
    if (may_have && is_silent && ProfileSyncManager::IsOtherThere()) {
        may_have = false;
        Message{.Title = LocalizationService::Get("cloud.button.error.title"),
                .Text = LocalizationService::Get("window.progress.save.waits"),
                .OnAccept = Message::Nothing()}
            .Show();
    }
    for (const auto& answer : std::exchange(waiting_, {})) answer(may_have);
}

void ForceProfileSyncComponent::Retry() {
    Tween(this).RealTime().Wait(delay_).Call([this] {
        if (InternetMonitorService::IsOffline()) Retry();
        else if (const auto sync = ProfileSyncService::Current()) sync->Check();
    });
}
void ForceProfileSyncComponent::OnInternet(InternetConnectionState state) {
    if (state != InternetConnectionState::Available || !Tween::Runs(this)) return;
    Tween::Kill(this);
    if (const auto sync = ProfileSyncService::Current()) sync->Check();
}
