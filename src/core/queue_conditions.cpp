#include "core/queue_conditions.h"
#include <algorithm>
#include "engine/base/clock.h"
#include "engine/scene/tween.h"
#include "engine/ui/touch.h"

void ElapsedTimeQueueConditionProcessorComponent::RegisterAction(QueueActionComponent& action) {
    ConditionProcessor::RegisterAction(action);
    if (!IsReady(action) || *IsReady(action)) return;
    Tween(this).Tagged(&action).Wait(ConditionOf(action).Delay).Call([this, waiting = Handle(&action)] {
        elapsed_.push_back(waiting);
        ConditionMet({waiting});
    });
}
void ElapsedTimeQueueConditionProcessorComponent::UnRegisterAction(const QueueActionComponent& action) {
    ConditionProcessor::UnRegisterAction(action);
    std::erase_if(elapsed_, [&](auto& a) { return a == &action; });
}
bool ElapsedTimeQueueConditionProcessorComponent::IsConditionMet(const QueueActionComponent& action) const {
    return IsMet(ConditionOf(action)) || std::find(elapsed_.begin(), elapsed_.end(), &action) != elapsed_.end();
}

void AutoCheckQueueConditionProcessorComponent::RegisterAction(QueueActionComponent& action) {
    ConditionProcessor::RegisterAction(action);
    if (!IsReady(action)) return;
    // An endless loop needs a length above 0, so a delay of 0 means the next frame.
    Tween(this)
        .Tagged(&action)
        .Wait(std::max(ConditionOf(action).Delay, 1e-3))
        .Call([this, waiting = Handle(&action)] {
            due_ = waiting.Get();
            ConditionMet({waiting});
            due_ = nullptr;
        })
        .Loop();
}

void IsInternetConnectionChangedConditionProcessorComponent::OnRegisterEntity(ECSEntity& queue) {
    ConditionProcessor::OnRegisterEntity(queue);
    if (const auto monitor = InternetMonitorService::Current())
        monitor->OnStateChange.Connect(this, [this] { InternalCheck(); });
}
bool IsInternetConnectionChangedConditionProcessorComponent::IsMet(
    const IsInternetConnectionChangedQueueConditionComponent& condition) const {
    const auto monitor = InternetMonitorService::Current();
    using enum InternetConnectionState;
    return monitor && condition.State != Unknown &&
           condition.State == (monitor->IsInternetAvailable() ? Available : NotAvailable);
}

void RestingHandsConditionProcessor::UnRegisterAction(const QueueActionComponent& action) {
    ConditionProcessor::UnRegisterAction(action);
    waiting_.erase(action.Id());
}
void RestingHandsConditionProcessor::Execute() {
    for (const auto& action : Actions())
        if (IsAllElseReady(*action)) waiting_.emplace(action->Id(), Clock::RealNow());
        else if (!is_merging_()) waiting_.erase(action->Id());
    ConditionProcessor::Execute();
}
bool RestingHandsConditionProcessor::IsConditionMet(const QueueActionComponent& action) const {
    constexpr double kPatience = 10, kBetweenMoves = 0.5;
    if (IsMet(ConditionOf(action))) return true;
    const auto since = waiting_.find(action.Id());
    const double waits = since == waiting_.end() ? 0 : Clock::RealNow() - since->second;
    if (waits >= 2 * kPatience) return Touch::IdleSeconds() > 0;
    return waits >= kPatience && Touch::IdleSeconds() >= kBetweenMoves && !is_question_open_();
}
bool RestingHandsConditionProcessor::IsMet(const RestingHandsQueueCondition&) const {
    constexpr double kRest = 1;
    return Touch::IdleSeconds() >= kRest;
}
