#include "ui/window_conditions.h"
#include <algorithm>
#include <limits>
#include "engine/base/clock.h"
#include "engine/base/holds.h"
#include "ui/ui_manager.h"

namespace {
constexpr double kNever = std::numeric_limits<double>::infinity();
// True if the window counts as an interruption. The loading screen doesn't: other windows may follow right after it.
bool Disturbs(std::string_view window) { return !UIWindowType::IsIgnore(window) && window != "LauncherWindow"; }
}  // namespace

void WindowsConditionProcessor::OnRegisterEntity(ECSEntity& queue) {
    ConditionProcessorComponent::OnRegisterEntity(queue);
    const auto ui = UIService::Current();
    if (!ui) return;
    ui->OnShowWindowEvent.Connect(this, [this] { InternalCheck(); });
    ui->OnCloseWindowEvent.Connect(this, [this] { InternalCheck(); });
}
bool OpenedWindowsQueueConditionProcessorComponent::IsMet(const OpenedWindowsQueueConditionComponent& condition) const {
    const auto ui = UIService::Current();
    return ui && ui->IsComplete() && std::ranges::all_of(ui->ShowedWindows(), [&](auto& shown) {
               return Holds(condition.IgnoredWindows, shown);
           });
}
bool WindowClosedQueueConditionProcessorComponent::IsMet(const WindowClosedQueueConditionComponent& condition) const {
    const auto ui = UIService::Current();
    return ui && ui->IsComplete() &&
           std::ranges::none_of(ui->ShowedWindows(), [&](auto& shown) { return Holds(condition.Windows, shown); });
}

void IsWindowCloseTriggeredQueueConditionProcessorComponent::OnRegisterEntity(ECSEntity& queue) {
    ConditionProcessor::OnRegisterEntity(queue);
    if (const auto ui = UIService::Current())
        ui->OnCloseWindowEvent.Connect(this, [this](const std::string& window) {
            closing_ = window;
            auto ready = Actions();
            std::erase_if(ready, [this](auto& action) { return !IsConditionMet(*action); });
            closing_.clear();
            ConditionMet(ready);
        });
}
bool IsWindowCloseTriggeredQueueConditionProcessorComponent::IsMet(
    const IsWindowCloseTriggeredQueueConditionComponent& condition) const {
    const auto ui = UIService::Current();
    return ui && ui->IsComplete() && Holds(condition.Windows, closing_);
}

void CalmQueueConditionProcessorComponent::OnRegisterEntity(ECSEntity& queue) {
    ConditionProcessor::OnRegisterEntity(queue);
    const auto ui = UIService::Current();
    if (!ui) return;
    ui->OnShowWindowEvent.Connect(this, [this](const std::string& window) {
        if (Disturbs(window)) since_ = kNever;
    });
    ui->OnCloseWindowEvent.Connect(this, [this](const std::string& window) {
        if (Disturbs(window)) since_ = Clock::RealNow();
    });
}
bool CalmQueueConditionProcessorComponent::IsMet(const CalmQueueConditionComponent& condition) const {
    return Clock::RealNow() - since_ >= condition.Seconds;
}
