// A task is one goal of a quest, such as "clear three trees". It makes progress only while its quest is active and
// connected to the board, and notifies the quest of each change. The kinds of tasks are in task_kinds.h.
#pragma once
#include "core/entity.h"
#include "quests/quest_state.h"
#include "quests/start_conditions.h"

class Packed;

// The daily tasks are drawn from these groups (daily_quest.cpp).
enum class TaskGroup { None = 0, Permanent = 10, Easy = 20, Normal = 30, Hard = 40 };
enum class CompareOperatorType { GreaterOrEqual, LessOrEqual, GreaterThan, LessThan, Equal, NotEqual };

// Translation keys of a task's texts, and its icon. `Ico` is empty if the icon shows a piece.
class QuestDescriptionComponent : public Component<QuestDescriptionComponent>, public IECSSerializeable {
public:
    std::string Title, Message, Ico, Hint;
    void Describe(Members& m) override { m("Title", Title)("Message", Message)("Ico", Ico)("Hint", Hint); }
};

class TaskEntity;

// Shows the player where on the board a task can be done. Implemented in the module tutorial.
class ITaskHints : public Object {
public:
    virtual void Show(TaskEntity& task) = 0;
};
class TaskHintsService : public QvService<ITaskHints> {};

class TaskEntity : public Component<TaskEntity, ECSEntity>, public IECSSerializeable {
public:
    std::string Id;
    QuestState State = QuestState::Pending;
    int Order = 0;  // A quest activates only its tasks with the lowest order.
    TaskGroup Group = TaskGroup::None;
    std::vector<std::shared_ptr<QuestStartConditionComponent>> StartConditions;
    Signal<TaskEntity&> OnChanged;

    void Start();
    // Returns true if the task is done. Updates `State`, but doesn't raise OnChanged.
    virtual bool Check() = 0;
    void SetClaimedState();  // Throws if the task isn't completed yet.
    virtual void ConnectToBoard() {}
    virtual void DisconnectFromBoard() {}
    bool CheckStartConditions() const;

    std::string GetLocalizedTitle() const;
    virtual std::string GetLocalizedMessage() const;
    std::string GetLocalizedHint() const;  // Empty if the task has no hint.
    virtual std::string GetIco() const;
    // The task's piece type. -1 or 0 if any type counts, or if the task isn't about pieces.
    virtual int PieceId() const { return -1; }

    void Hint();  // Shows on the board where the task can be done.

    std::string Kind() const;  // Name of the task's class in tables, such as "TaskClearFogEntity".

    // For saves: id, state and progress as one packed text.
    std::string Serialize();
    bool Deserialize(std::string_view packed);

    void Describe(Members& m) override;

protected:
    virtual void PackProgress(Packed&) {}
};

class TaskDummyEntity : public TaskEntity {  // Never completes by itself.
public:
    bool Check() override { return false; }
};

class TaskCounterEntity : public TaskEntity {
public:
    CompareOperatorType CompareOperator = CompareOperatorType::GreaterOrEqual;
    int TargetMin = 0, TargetMax = 0;  // If set, the target is a random number between them.

    int CurrentValue() const { return current_; }
    void SetCurrentValue(int value);  // Also updates the state and notifies the quest.
    int TargetValue();
    void SetTargetValue(int target) { target_ = target; }
    bool Compare(int current, int target) const;
    bool Check() override;
    void Describe(Members& m) override;

protected:
    void Count(int more) {
        if (IsInProgress(State)) SetCurrentValue(current_ + more);
    }
    void PackProgress(Packed& p) override;
    virtual bool HasDynamicTarget() const { return false; }
    virtual int CalculateDynamicTarget() { return 0; }  // Called once, when the target is first needed.
    virtual void ChooseTarget();                        // Called when the task was read. Sets a missing target.

private:
    int current_ = 0, target_ = 0;
    bool dynamic_target_known_ = false;
};
