// The conditions that any queued action may carry, and their processors. Features bring more of their own.
#pragma once
#include "core/internet_monitor.h"
#include "core/queue.h"

struct ElapsedTimeQueueConditionComponent : QueueConditionComponent {  // so long after it was queued
    explicit ElapsedTimeQueueConditionComponent(double seconds) : Delay(seconds) {}
    double Delay;
};
struct AutoCheckQueueConditionComponent : QueueConditionComponent {  // only at these moments
    explicit AutoCheckQueueConditionComponent(double seconds) : Delay(seconds) {}
    double Delay;
};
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
struct IsInternetConnectionChangedQueueConditionComponent : QueueConditionComponent {
    explicit IsInternetConnectionChangedQueueConditionComponent(InternetConnectionState state) : State(state) {}
    InternetConnectionState State;
};
struct NoMatchInProgressQueueConditionComponent : QueueConditionComponent {};  // no merge is under way
struct NoBoardAnimationInProgressQueueConditionComponent : QueueConditionComponent {
    explicit NoBoardAnimationInProgressQueueConditionComponent(std::vector<std::string> classes)
        : BoardAnimations(std::move(classes)) {}
    std::vector<std::string> BoardAnimations;  // names of classes, exactly these
};

class ElapsedTimeQueueConditionProcessorComponent : public ConditionProcessor<ElapsedTimeQueueConditionComponent> {
public:
    void RegisterAction(QueueActionComponent& action) override;
    void UnRegisterAction(const QueueActionComponent& action) override;

protected:
    bool IsHeld(const QueueActionComponent& action) const override;
    bool IsMet(const ElapsedTimeQueueConditionComponent& condition) const override { return condition.Delay <= 0; }

private:
    std::vector<Handle<QueueActionComponent>> over_;  // whose time has passed
};

class AutoCheckQueueConditionProcessorComponent : public ConditionProcessor<AutoCheckQueueConditionComponent> {
public:
    void RegisterAction(QueueActionComponent& action) override;

protected:
    bool IsHeld(const QueueActionComponent& action) const override { return &action == due_; }
    bool IsMet(const AutoCheckQueueConditionComponent&) const override { return false; }

private:
    const QueueActionComponent* due_ = nullptr;  // while its moment lasts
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

class IsInternetConnectionChangedConditionProcessorComponent
    : public ConditionProcessor<IsInternetConnectionChangedQueueConditionComponent> {
public:
    void OnRegisterEntity(ECSEntity& queue) override;

private:
    bool IsMet(const IsInternetConnectionChangedQueueConditionComponent& condition) const override;
};
