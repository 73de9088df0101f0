// Conditions for queued actions (core/queue.h) that depend on windows, and their processors.
#pragma once
#include <limits>
#include "core/queue.h"

// Met while no window is open except `IgnoredWindows`.
struct OpenedWindowsQueueConditionComponent : QueueConditionComponent {
    explicit OpenedWindowsQueueConditionComponent(std::vector<std::string> ignored)
        : IgnoredWindows(std::move(ignored)) {}
    std::vector<std::string> IgnoredWindows;
};
// Met while none of `Windows` is open.
struct WindowClosedQueueConditionComponent : QueueConditionComponent {
    explicit WindowClosedQueueConditionComponent(std::vector<std::string> windows) : Windows(std::move(windows)) {}
    std::vector<std::string> Windows;
};
// Met only at the moment when one of `Windows` has closed.
struct IsWindowCloseTriggeredQueueConditionComponent : QueueConditionComponent {
    explicit IsWindowCloseTriggeredQueueConditionComponent(std::vector<std::string> windows)
        : Windows(std::move(windows)) {}
    std::vector<std::string> Windows;
};
// Met when no window except the main screen and the loading screen has been open during the last `Seconds`.
struct CalmQueueConditionComponent : QueueConditionComponent {
    explicit CalmQueueConditionComponent(double seconds) : Seconds(seconds) {}
    double Seconds;
};

// Checks the condition whenever a window opens or closes.
class WindowsConditionProcessor : public ConditionProcessorComponent {
public:
    void OnRegisterEntity(ECSEntity& queue) override;
};
class OpenedWindowsQueueConditionProcessorComponent
    : public ConditionProcessor<OpenedWindowsQueueConditionComponent, WindowsConditionProcessor> {
    bool IsMet(const OpenedWindowsQueueConditionComponent& condition) const override;
};
class WindowClosedQueueConditionProcessorComponent
    : public ConditionProcessor<WindowClosedQueueConditionComponent, WindowsConditionProcessor> {
    bool IsMet(const WindowClosedQueueConditionComponent& condition) const override;
};
class IsWindowCloseTriggeredQueueConditionProcessorComponent
    : public ConditionProcessor<IsWindowCloseTriggeredQueueConditionComponent> {
public:
    void OnRegisterEntity(ECSEntity& queue) override;

private:
    bool IsMet(const IsWindowCloseTriggeredQueueConditionComponent& condition) const override;
    std::string closing_;  // The window that has just closed. Empty except during OnCloseWindowEvent.
};
class CalmQueueConditionProcessorComponent
    : public ConditionProcessor<CalmQueueConditionComponent, ConditionProcessorSystemComponent> {
public:
    void OnRegisterEntity(ECSEntity& queue) override;

private:
    bool IsMet(const CalmQueueConditionComponent& condition) const override;
    // When the last window closed. Infinity if a window has opened since then, minus infinity before the first window.
    double since_ = -std::numeric_limits<double>::infinity();
};
