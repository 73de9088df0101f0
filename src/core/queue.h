// The queue of deferred actions: what must wait for a calm moment, as a window, a message or a camera move.
// An action carries conditions; for each kind of condition there is one processor that knows whether it holds. Of all
// actions that are ready, the queue performs the one of highest priority (among equals the one queued first), then
// looks again. Most callers want a safe action (safe_queue.h).
#pragma once
#include <typeindex>
#include <vector>
#include "core/entity.h"
#include "core/service.h"

class QueueManager;

class QueueConditionComponent {  // the parameters of one condition
public:
    virtual ~QueueConditionComponent() = default;
};

class QueueActionComponent : public Object {
public:
    std::string Uid;   // one queued action each; empty: the queue gives it one
    int Priority = 0;  // higher comes first, see SafeQueuePriority

    QueueActionComponent& SetAction(Later<> action) {
        action_ = std::move(action);
        return *this;
    }
    template <class C>
    QueueActionComponent& AddCondition(C condition) {  // one of each kind
        if (GetCondition(typeid(C))) throw std::logic_error("a second " + ClassName(typeid(C)));
        conditions_.push_back(std::make_shared<C>(std::move(condition)));
        return *this;
    }
    const QueueConditionComponent* GetCondition(std::type_index type) const;
    void Perform() { action_.Once(); }  // once, until it is given another action

private:
    Later<> action_;
    std::vector<std::shared_ptr<const QueueConditionComponent>> conditions_;
};

class ConditionProcessorComponent : public Component<ConditionProcessorComponent> {
public:
    virtual std::type_index ConditionType() const = 0;
    std::optional<bool> IsReady(const QueueActionComponent& action) const;  // none: it has no such condition
    virtual void RegisterAction(QueueActionComponent& action);
    virtual void UnRegisterAction(const QueueActionComponent& action);
    void OnRegisterEntity(ECSEntity& queue) override;

protected:
    virtual bool IsHeld(const QueueActionComponent& action) const = 0;  // does its condition hold now?
    void InternalCheck();  // something changed: performs what is ready, if all others agree
    const std::vector<Handle<QueueActionComponent>>& Actions() const { return actions_; }
    void ConditionMet(const std::vector<Handle<QueueActionComponent>>& actions);
    bool IsAllElseReady(const QueueActionComponent& action) const;  // it waits for this condition only

private:
    Handle<QueueManager> queue_;
    std::vector<Handle<QueueActionComponent>> actions_;
};

// A processor says what it takes for its kind of condition to hold, and calls InternalCheck() when that may have
// changed.
template <class Condition, class Base = ConditionProcessorComponent>
class ConditionProcessor : public Base {
public:
    std::type_index ConditionType() const override { return typeid(Condition); }

protected:
    virtual bool IsMet(const Condition& condition) const = 0;
    const Condition& ConditionOf(const QueueActionComponent& action) const {
        return static_cast<const Condition&>(*action.GetCondition(ConditionType()));
    }
    bool IsHeld(const QueueActionComponent& action) const override { return IsMet(ConditionOf(action)); }
};

// For what nobody announces: looks every frame, and reports what became ready since.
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

    // Performs it at once if the queue runs and all its conditions hold. An id that is queued already keeps its action,
    // unless the new one replaces it.
    void AddAction(std::shared_ptr<QueueActionComponent> action, bool replaceIfExists = false);
    void RemoveAction(std::string_view id);
    Handle<QueueActionComponent> GetActionById(std::string_view id) const;
    bool IsActionScheduled(std::string_view id) const { return actions_.contains(id); }

    Signal<std::string> OnPerform;  // an action's id, right before what it does

    void Run();           // until then actions wait
    void StopAndClear();  // for good; nothing that waits is performed
    void CheckAll();
    bool IsReady(const QueueActionComponent& action, const ConditionProcessorComponent* but) const;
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
