#include "ui/safe_queue.h"
#include "core/queue_conditions.h"
#include "ui/ui_manager.h"
#include "ui/window_conditions.h"

std::shared_ptr<QueueActionComponent> DefaultSafeQueueBuilder::Build(std::string id, int priority, Later<> action,
                                                                     Hands hands) {
    return Build(std::move(id), priority, UIWindowType::IgnoredWindows, std::move(action), hands);
}
std::shared_ptr<QueueActionComponent> DefaultSafeQueueBuilder::Build(std::string id, int priority,
                                                                     std::vector<std::string> ignoredWindows,
                                                                     Later<> action, Hands hands) {
    auto safe = New<QueueActionComponent>();
    safe->Uid = std::move(id);
    safe->Priority = priority;
    safe->SetAction(std::move(action))
        .AddCondition(OpenedWindowsQueueConditionComponent(std::move(ignoredWindows)))
        .AddCondition(NoBoardAnimationInProgressQueueConditionComponent({"CollapseFogToAnimation"}))
        .AddCondition(NoMatchInProgressQueueConditionComponent());
    if (hands == Hands::Rest) safe->AddCondition(RestingHandsQueueCondition());
    return safe;
}
void DefaultSafeQueueBuilder::BuildAndRun(std::string id, int priority, bool replaceIfExists, Later<> action,
                                          Hands hands) {
    if (const auto queue = QueueService::Current())
        queue->AddAction(Build(std::move(id), priority, std::move(action), hands), replaceIfExists);
}
