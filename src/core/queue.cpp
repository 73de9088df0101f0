#include "core/queue.h"
#include <algorithm>
#include "engine/base/holds.h"
#include "engine/scene/tween.h"

const QueueConditionComponent* QueueActionComponent::GetCondition(std::type_index type) const {
    for (auto& condition : conditions_)
        if (typeid(*condition) == type) return condition.get();
    return nullptr;
}

void ConditionProcessorComponent::OnRegisterEntity(ECSEntity& queue) { queue_ = dynamic_cast<QueueManager*>(&queue); }
std::optional<bool> ConditionProcessorComponent::IsReady(const QueueActionComponent& action) const {
    if (std::find(actions_.begin(), actions_.end(), &action) == actions_.end()) return std::nullopt;
    return IsConditionMet(action);
}
void ConditionProcessorComponent::RegisterAction(QueueActionComponent& action) {
    if (action.GetCondition(ConditionType())) actions_.emplace_back(&action);
}
void ConditionProcessorComponent::UnRegisterAction(const QueueActionComponent& action) {
    std::erase_if(actions_, [&](auto& a) { return a == &action; });
    Tween::Kill(&action);  // Stops timers that the processor has started for the action.
}
void ConditionProcessorComponent::InternalCheck() {
    auto ready = actions_;
    std::erase_if(ready, [this](auto& action) { return !IsConditionMet(*action); });
    ConditionMet(ready);
}
void ConditionProcessorComponent::ConditionMet(const std::vector<Handle<QueueActionComponent>>& actions) {
    if (queue_) queue_->Check(actions, this);
}

bool ConditionProcessorComponent::IsAllElseReady(const QueueActionComponent& action) const {
    return queue_ && queue_->IsReady(action, this);
}

void ConditionProcessorSystemComponent::Execute() {
    auto ready = Actions();
    std::erase_if(ready, [this](auto& action) { return !IsConditionMet(*action); });
    const auto before = std::exchange(ready_, ready);
    if (std::ranges::any_of(ready, [&](auto& action) { return !Holds(before, action); })) ConditionMet(ready);
}

void QueueManager::AddConditionProcessor(std::shared_ptr<ConditionProcessorComponent> processor) {
    processors_.emplace_back(processor);
    AddToCollection(std::move(processor));
}

void QueueManager::AddAction(std::shared_ptr<QueueActionComponent> action, bool replaceIfExists) {
    if (action->Uid.empty()) action->Uid = "ANONYMUS_" + std::to_string(++last_generated_id_);
    if (locked_) return;
    if (replaceIfExists) RemoveAction(action->Uid);
    else if (IsActionScheduled(action->Uid)) return;
    const std::string id = action->Uid;
    const auto queued = actions_.emplace(id, std::move(action)).first->second;
    for (auto& processor : processors_) processor->RegisterAction(*queued);
    CheckAll();
}

std::shared_ptr<QueueActionComponent> QueueManager::Take(std::string_view id) {
    const auto found = actions_.find(id);
    if (found == actions_.end()) return nullptr;
    auto action = found->second;
    actions_.erase(found);
    for (auto& processor : processors_) processor->UnRegisterAction(*action);
    return action;
}
void QueueManager::RemoveAction(std::string_view id) { Take(id); }
Handle<QueueActionComponent> QueueManager::GetActionById(std::string_view id) const {
    const auto found = actions_.find(id);
    return found == actions_.end() ? nullptr : found->second.get();
}

void QueueManager::Run() {
    if (locked_) return;
    running_ = true;
    CheckAll();
}
void QueueManager::StopAndClear() {
    running_ = false;
    locked_ = true;
    while (!actions_.empty()) Take(std::string(actions_.rbegin()->first));
    for (const auto& processor : std::exchange(processors_, {})) UnRegisterComponent(*processor);
}

void QueueManager::CheckAll() {
    const auto all = [this] {
        std::vector<Handle<QueueActionComponent>> actions;
        for (auto& [id, action] : actions_) actions.emplace_back(action);
        return actions;
    };
    while (PerformBest(all(), nullptr)) {}
}
void QueueManager::Check(std::vector<Handle<QueueActionComponent>> candidates,
                         const ConditionProcessorComponent* reporting) {
    if (PerformBest(std::move(candidates), reporting)) CheckAll();
}
bool QueueManager::IsReady(const QueueActionComponent& action, const ConditionProcessorComponent* except) const {
    return std::ranges::all_of(
        processors_, [&](auto& processor) { return processor == except || processor->IsReady(action).value_or(true); });
}
bool QueueManager::PerformBest(std::vector<Handle<QueueActionComponent>> candidates,
                               const ConditionProcessorComponent* reporting) {
    if (!running_ || locked_) return false;
    std::erase_if(candidates, [&](auto& action) { return !IsReady(*action, reporting); });
    // With equal priority, max_element returns the action that was queued first.
    const auto best = std::ranges::max_element(candidates, {}, [](auto& action) { return action->Priority; });
    if (best == candidates.end()) return false;
    if (const auto action = Take((*best)->Uid)) {
        OnPerform(action->Uid);
        action->Perform();
    }
    return true;
}
