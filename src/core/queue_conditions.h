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
struct IsInternetConnectionChangedQueueConditionComponent : QueueConditionComponent {
    explicit IsInternetConnectionChangedQueueConditionComponent(InternetConnectionState state) : State(state) {}
    InternetConnectionState State;
};
struct RestingHandsQueueCondition : QueueConditionComponent {};  // no finger is or was just down; see below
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

class IsInternetConnectionChangedConditionProcessorComponent
    : public ConditionProcessor<IsInternetConnectionChangedQueueConditionComponent> {
public:
    void OnRegisterEntity(ECSEntity& queue) override;

private:
    bool IsMet(const IsInternetConnectionChangedQueueConditionComponent& condition) const override;
};

// Who plays briskly never rests. So after ten seconds in which nothing but her merges held an action back, it comes
// between two moves, with no question open; and after ten more as soon as no finger is down.
class RestingHandsConditionProcessor
    : public ConditionProcessor<RestingHandsQueueCondition, ConditionProcessorSystemComponent> {
public:
    using Ask = std::function<bool()>;
    RestingHandsConditionProcessor(Ask is_question_open, Ask is_merging)
        : is_question_open_(std::move(is_question_open)), is_merging_(std::move(is_merging)) {}
    void UnRegisterAction(const QueueActionComponent& action) override;
    void Execute() override;

protected:
    bool IsHeld(const QueueActionComponent& action) const override;
    bool IsMet(const RestingHandsQueueCondition& condition) const override;
    OrderedMap<ObjectId, double> waiting_;  // for nothing else, since when

private:
    Ask is_question_open_, is_merging_;
};
