#include "online/forced_sync.h"
#include <algorithm>
#include "core/localization.h"
#include "core/queue_conditions.h"
#include "engine/scene/tween.h"
#include "online/account_saves.h"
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
    const auto saves = AccountSavesService::Current();
    if (!saves) return;
    saves->TellSignedOut();
    saves->GoOnSigningIn();
}

void ForceProfileSyncComponent::UpdateQueue(ProfileSyncState state) {
    const auto login = LoginController::Current();
    if (!login || login->IsInProgress()) return;
    Tween::Kill(this);
    const auto queue = QueueService::Current();
    const auto saves = AccountSavesService::Current();
    if (state == ProfileSyncState::DataAvailable && !(saves && saves->WaitsForUpdate())) Offer(0);
    else if (queue) queue->RemoveAction(QUEUE_ID);
    if (state == ProfileSyncState::Error) {
        delay_ = std::min(delay_ + RETRY_DELAY, RETRY_DELAY_MAX);
        Retry();
    } else if (state != ProfileSyncState::Loading) delay_ = 0;
    if (state != ProfileSyncState::Loading) EndWaiting();
}

// Asks which save to keep, but only when the player is back at the game: their first touch checks the server again, as
// its last response may be out of date by then.
void ForceProfileSyncComponent::Offer(double delay) {
    const auto offer = [this] {
        const auto saves = AccountSavesService::Current();
        if (saves && saves->IsAway()) Offer(1);
        else if (saves) saves->ShowSyncDialog();
    };
    const auto queue = QueueService::Current();
    if (!queue) return;
    const auto question = DefaultSafeQueueBuilder::Build(QUEUE_ID, SafeQueuePriority::DEFAULT, {this, offer});
    question->AddCondition(ElapsedTimeQueueConditionComponent(delay));
    queue->AddAction(question, true);
}

void ForceProfileSyncComponent::WaitForAnswer(Later<bool> done) {
    waiting_.push_back(std::move(done));
    Waiting{}.Show();
    Tween(this).Tagged(kPatience).RealTime().Wait(PATIENCE).Call([this] { EndWaiting(); });
}
void ForceProfileSyncComponent::EndWaiting() {
    if (waiting_.empty()) return;
    Tween::Kill(kPatience);
    const bool is_silent = ProfileSyncService::Current()->GetSyncStatus() != ProfileSyncState::DataAvailable;
    bool may_have = LoginService::IsLoggedIn() && !LoginService::ChooseNow();
    Waiting::Hide();
    if (may_have && is_silent && ProfileSyncManager::HasOtherSave()) {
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
