// General conditions for queued actions (core/queue.h), and their processors. Other modules define more.
#pragma once
#include "core/internet_monitor.h"
#include "core/queue.h"

// Met when `Delay` seconds have passed since the action was queued.
struct ElapsedTimeQueueConditionComponent : QueueConditionComponent {
    explicit ElapsedTimeQueueConditionComponent(double seconds) : Delay(seconds) {}
    double Delay;
};
// Lets the queue check the action only once every `Delay` seconds.
struct AutoCheckQueueConditionComponent : QueueConditionComponent {
    explicit AutoCheckQueueConditionComponent(double seconds) : Delay(seconds) {}
    double Delay;
};
// Met while the device is online (Available) or offline (NotAvailable).
struct IsInternetConnectionChangedQueueConditionComponent : QueueConditionComponent {
    explicit IsInternetConnectionChangedQueueConditionComponent(InternetConnectionState state) : State(state) {}
    InternetConnectionState State;
};
// Met when the player hasn't touched the screen for a moment, see RestingHandsConditionProcessor.
struct RestingHandsQueueCondition : QueueConditionComponent {};
struct NoMatchInProgressQueueConditionComponent : QueueConditionComponent {};  // Met while no merge is running.
struct NoBoardAnimationInProgressQueueConditionComponent : QueueConditionComponent {
    explicit NoBoardAnimationInProgressQueueConditionComponent(std::vector<std::string> classes)
        : BoardAnimations(std::move(classes)) {}
    // The animations that must not be running, by class name. Derived classes don't count.
    std::vector<std::string> BoardAnimations;
};

class ElapsedTimeQueueConditionProcessorComponent : public ConditionProcessor<ElapsedTimeQueueConditionComponent> {
public:
    void RegisterAction(QueueActionComponent& action) override;
    void UnRegisterAction(const QueueActionComponent& action) override;

protected:
    bool IsConditionMet(const QueueActionComponent& action) const override;
    bool IsMet(const ElapsedTimeQueueConditionComponent& condition) const override { return condition.Delay <= 0; }

private:
    std::vector<Handle<QueueActionComponent>> elapsed_;  // Actions whose delay has passed.
};

class AutoCheckQueueConditionProcessorComponent : public ConditionProcessor<AutoCheckQueueConditionComponent> {
public:
    void RegisterAction(QueueActionComponent& action) override;

protected:
    bool IsConditionMet(const QueueActionComponent& action) const override { return &action == due_; }
    bool IsMet(const AutoCheckQueueConditionComponent&) const override { return false; }

private:
    // The action whose delay has just passed. Null except during its check.
    const QueueActionComponent* due_ = nullptr;
};

class IsInternetConnectionChangedConditionProcessorComponent
    : public ConditionProcessor<IsInternetConnectionChangedQueueConditionComponent> {
public:
    void OnRegisterEntity(ECSEntity& queue) override;

private:
    bool IsMet(const IsInternetConnectionChangedQueueConditionComponent& condition) const override;
};

// Met when the player hasn't touched the screen for one second. Players who play fast never pause that long. So the
// condition gets easier if an action has waited long for nothing but this condition and running merges:
// - After 10 seconds, a pause of half a second is enough, unless a question is open on the board.
// - After 20 seconds, it is enough that no finger touches the screen.
class RestingHandsConditionProcessor
    : public ConditionProcessor<RestingHandsQueueCondition, ConditionProcessorSystemComponent> {
public:
    using Ask = std::function<bool()>;
    RestingHandsConditionProcessor(Ask is_question_open, Ask is_merging)
        : is_question_open_(std::move(is_question_open)), is_merging_(std::move(is_merging)) {}
    void UnRegisterAction(const QueueActionComponent& action) override;
    void Execute() override;

protected:
    bool IsConditionMet(const QueueActionComponent& action) const override;
    bool IsMet(const RestingHandsQueueCondition& condition) const override;
    // When each action began to wait for this condition only, by action id. In seconds of Clock::RealNow().
    OrderedMap<ObjectId, double> waiting_;

private:
    Ask is_question_open_, is_merging_;
};
