// The queue of deferred actions: windows, messages and camera moves that must wait for a calm moment, for example until
// the player has closed all windows and isn't touching the board.
//
// An action has conditions. For each class of condition there is one processor, which checks whether the condition is
// met. When all conditions of several actions are met, the queue performs the action with the highest priority first;
// with equal priority, the one that was queued first. Most callers use DefaultSafeQueueBuilder (ui/safe_queue.h), which
// adds the usual conditions.
#pragma once
#include <typeindex>
#include <vector>
#include "core/entity.h"
#include "core/service.h"

class QueueManager;

class QueueConditionComponent {  // Parameters of one condition.
public:
    virtual ~QueueConditionComponent() = default;
};

class QueueActionComponent : public Object {
public:
    std::string Uid;   // Unique id in the queue. Empty: generated when queued.
    int Priority = 0;  // Higher priorities come first, see SafeQueuePriority.

    QueueActionComponent& SetAction(Later<> action) {
        action_ = std::move(action);
        return *this;
    }
    template <class C>
    QueueActionComponent& AddCondition(C condition) {  // Throws if the action has a condition of this class.
        if (GetCondition(typeid(C)))
            throw std::logic_error("the queued action already has a condition of the class " + ClassName(typeid(C)));
        conditions_.push_back(std::make_shared<C>(std::move(condition)));
        return *this;
    }
    const QueueConditionComponent* GetCondition(std::type_index type) const;
    void Perform() { action_.Once(); }  // Runs the action at most once.

private:
    Later<> action_;
    std::vector<std::shared_ptr<const QueueConditionComponent>> conditions_;
};

class ConditionProcessorComponent : public Component<ConditionProcessorComponent> {
public:
    virtual std::type_index ConditionType() const = 0;
    // Null if the action has no condition of this processor's class.
    std::optional<bool> IsReady(const QueueActionComponent& action) const;
    virtual void RegisterAction(QueueActionComponent& action);
    virtual void UnRegisterAction(const QueueActionComponent& action);
    void OnRegisterEntity(ECSEntity& queue) override;

protected:
    // Returns true if the action's condition is met now.
    virtual bool IsConditionMet(const QueueActionComponent& action) const = 0;
    // Call when the condition may have changed: performs the actions that are ready now.
    void InternalCheck();
    const std::vector<Handle<QueueActionComponent>>& Actions() const { return actions_; }
    void ConditionMet(const std::vector<Handle<QueueActionComponent>>& actions);
    bool IsAllElseReady(const QueueActionComponent& action) const;  // True if the action's other conditions are met.

private:
    Handle<QueueManager> queue_;
    std::vector<Handle<QueueActionComponent>> actions_;
};

// Base class of processors. IsMet() checks the condition; call InternalCheck() when the result may have changed.
template <class Condition, class Base = ConditionProcessorComponent>
class ConditionProcessor : public Base {
public:
    std::type_index ConditionType() const override { return typeid(Condition); }

protected:
    virtual bool IsMet(const Condition& condition) const = 0;
    const Condition& ConditionOf(const QueueActionComponent& action) const {
        return static_cast<const Condition&>(*action.GetCondition(ConditionType()));
    }
    bool IsConditionMet(const QueueActionComponent& action) const override { return IsMet(ConditionOf(action)); }
};

// Base class for conditions that change without a notification: checks all actions every frame.
class ConditionProcessorSystemComponent : public ConditionProcessorComponent, public IECSSystem {
public:
    bool IsExecuteable() const override { return !Actions().empty(); }
    void Execute() override;

private:
    std::vector<Handle<QueueActionComponent>> ready_;
};

class QueueManager : public Component<QueueManager, ECSEntity> {
public:
    void AddConditionProcessor(std::shared_ptr<ConditionProcessorComponent> processor);

    // Queues an action, or performs it at once if the queue is running and all conditions are met. If an action with
    // the same id is already queued, the new action replaces it if `replaceIfExists` is true; otherwise the new action
    // is dropped.
    void AddAction(std::shared_ptr<QueueActionComponent> action, bool replaceIfExists = false);
    void RemoveAction(std::string_view id);
    Handle<QueueActionComponent> GetActionById(std::string_view id) const;
    bool IsActionScheduled(std::string_view id) const { return actions_.contains(id); }

    Signal<std::string> OnPerform;  // Raised right before an action runs, with its id.

    void Run();           // Starts the queue. Until then, no action is performed.
    void StopAndClear();  // Drops all actions and ends the queue for good.
    void CheckAll();
    // True if all conditions of the action are met. Ignores the condition that the processor `except` checks.
    bool IsReady(const QueueActionComponent& action, const ConditionProcessorComponent* except) const;
    void Check(std::vector<Handle<QueueActionComponent>> candidates, const ConditionProcessorComponent* reporting);

private:
    std::shared_ptr<QueueActionComponent> Take(std::string_view id);
    bool PerformBest(std::vector<Handle<QueueActionComponent>> candidates,
                     const ConditionProcessorComponent* reporting);
    std::vector<Handle<ConditionProcessorComponent>> processors_;
    OrderedMap<std::string, std::shared_ptr<QueueActionComponent>> actions_;
    int last_generated_id_ = 1000;
    bool running_ = false, locked_ = false;
};

class QueueService : public QvService<QueueManager> {};
