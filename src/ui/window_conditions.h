// Conditions of queued actions that look at windows, and their processors.
#pragma once
#include <limits>
#include "core/queue.h"

struct OpenedWindowsQueueConditionComponent : QueueConditionComponent {  // nothing is shown but these
    explicit OpenedWindowsQueueConditionComponent(std::vector<std::string> ignored)
        : IgnoredWindows(std::move(ignored)) {}
    std::vector<std::string> IgnoredWindows;
};
struct WindowClosedQueueConditionComponent : QueueConditionComponent {  // none of these is shown
    explicit WindowClosedQueueConditionComponent(std::vector<std::string> windows) : Windows(std::move(windows)) {}
    std::vector<std::string> Windows;
};
struct IsWindowCloseTriggeredQueueConditionComponent : QueueConditionComponent {  // one of these closes just now
    explicit IsWindowCloseTriggeredQueueConditionComponent(std::vector<std::string> windows)
        : Windows(std::move(windows)) {}
    std::vector<std::string> Windows;
};
struct CalmQueueConditionComponent : QueueConditionComponent {  // for so long there was no window
    explicit CalmQueueConditionComponent(double seconds) : Seconds(seconds) {}
    double Seconds;
};

class WindowsConditionProcessor : public ConditionProcessorComponent {  // looks again when a window opens or closes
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
    std::string closing_;  // empty but during the event
};
class CalmQueueConditionProcessorComponent
    : public ConditionProcessor<CalmQueueConditionComponent, ConditionProcessorSystemComponent> {
public:
    void OnRegisterEntity(ECSEntity& queue) override;

private:
    bool IsMet(const CalmQueueConditionComponent& condition) const override;
    double since_ = -std::numeric_limits<double>::infinity();  // the last window; plus infinity while one is open
};
