#include "publisher/rating.h"
#include "board/piece_type.h"
#include "engine/scene/tween.h"
#include "publisher/reporting.h"
#include "quests/quests_data_manager.h"
#include "ui/safe_queue.h"
#include "ui/window_conditions.h"

namespace {
constexpr int kFirstIslander = 3'000'300;  // NPC_C. The player isn't asked for a rating when an earlier islander wakes.

bool IsReasonToBePleased(const QuestEntity& quest) {
    if (quest.State != QuestState::Completed) return false;
    if (quest.Id == "10_OpenChest") return true;
    const auto task = quest.FirstTask();
    return task && task->PieceId() >= kFirstIslander && PieceType::Is(task->PieceId(), PieceTypeFilter::Character);
}
}  // namespace

void RateAppLogicComponent::OnRegisterEntity(ECSEntity&) {
    if (const auto quests = GameData<QuestsDataManager>())
        quests->OnQuestStateChanged.Connect(this, &RateAppLogicComponent::OnQuestStateChanged);
    const auto queue = QueueService::Current();
    if (!queue) return;
    auto after_lottery = New<QueueActionComponent>();
    after_lottery->Uid = "RateApp_Lottery";
    after_lottery->Priority = SafeQueuePriority::CAMERA_MOVE_HINT;
    after_lottery->AddCondition(IsWindowCloseTriggeredQueueConditionComponent({"EnergyLotteryWindow"}));
    after_lottery->SetAction({this, &RateAppLogicComponent::TryShowRateApp});
    queue->AddAction(after_lottery, true);
}
void RateAppLogicComponent::OnQuestStateChanged(QuestEntity& quest, TaskEntity*) {
    if (IsReasonToBePleased(quest)) TryShowRateApp();
}
void RateAppLogicComponent::TryShowRateApp() {
    Tween::Kill(this);
    Tween(this).Wait(0.2).Call([this] {
        const auto ask = [this] {
            // Wait until the player has collected the rewards of all finished quests.
            if (!GameData<QuestsDataManager>()->UnrewardedQuests().empty()) return TryShowRateApp();
            GorrinEvents::Send("show_ratings");
        };
        DefaultSafeQueueBuilder::BuildAndRun("RateApp", SafeQueuePriority::DEFAULT - 1, true, {this, ask});
    });
}
