#include "ui/safe_queue.h"
#include "core/queue_conditions.h"
#include "ui/ui_manager.h"
#include "ui/window_conditions.h"

std::shared_ptr<QueueActionComponent> DefaultSafeQueueBuilder::Build(std::string id, int priority, Later<> action,
                                                                     WaitForRest wait_for_rest) {
    return Build(std::move(id), priority, UIWindowType::IgnoredWindows, std::move(action), wait_for_rest);
}
std::shared_ptr<QueueActionComponent> DefaultSafeQueueBuilder::Build(std::string id, int priority,
                                                                     std::vector<std::string> ignoredWindows,
                                                                     Later<> action, WaitForRest wait_for_rest) {
    auto safe = New<QueueActionComponent>();
    safe->Uid = std::move(id);
    safe->Priority = priority;
    safe->SetAction(std::move(action))
        .AddCondition(OpenedWindowsQueueConditionComponent(std::move(ignoredWindows)))
        .AddCondition(NoBoardAnimationInProgressQueueConditionComponent({"CollapseFogToAnimation"}))
        .AddCondition(NoMatchInProgressQueueConditionComponent());
    if (wait_for_rest == WaitForRest::Yes) safe->AddCondition(RestingHandsQueueCondition());
    return safe;
}
void DefaultSafeQueueBuilder::BuildAndRun(std::string id, int priority, bool replaceIfExists, Later<> action,
                                          WaitForRest wait_for_rest) {
    if (const auto queue = QueueService::Current())
        queue->AddAction(Build(std::move(id), priority, std::move(action), wait_for_rest), replaceIfExists);
}
