// A task: one goal of a quest, as "clear three trees". It counts only while its quest is active and connected to the
// board, and tells its quest of every step. task_kinds.h has the kinds.
#pragma once
#include "core/entity.h"
#include "quests/quest_state.h"
#include "quests/start_conditions.h"

class Packed;

enum class TaskGroup { None = 0, Permanent = 10, Easy = 20, Normal = 30, Hard = 40 };  // for the draw of daily tasks
enum class CompareOperatorType { GreaterOrEqual, LessOrEqual, GreaterThan, LessThan, Equal, NotEqual };

// The keys of a task's texts, and its icon when it isn't that of a piece.
class QuestDescriptionComponent : public Component<QuestDescriptionComponent>, public IECSSerializeable {
public:
    std::string Title, Message, Ico, Hint;
    void Describe(Members& m) override { m("Title", Title)("Message", Message)("Ico", Ico)("Hint", Hint); }
};

class TaskEntity;

class ITaskHints : public Object {  // who knows where on the board a task can be done
public:
    virtual void Show(TaskEntity& task) = 0;
};
class TaskHintsService : public QvService<ITaskHints> {};

class TaskEntity : public Component<TaskEntity, ECSEntity>, public IECSSerializeable {
public:
    std::string Id;
    QuestState State = QuestState::Pending;
    int Order = 0;  // a quest shows the tasks of one order at a time
    TaskGroup Group = TaskGroup::None;
    std::vector<std::shared_ptr<QuestStartConditionComponent>> StartConditions;
    Signal<TaskEntity&> OnChanged;

    void Start();
    virtual bool Check() = 0;  // is it done? Notes so without telling
    void SetClaimedState();    // throws unless it is completed
    virtual void ConnectToBoard() {}
    virtual void DisconnectFromBoard() {}
    bool CheckStartConditions() const;

    std::string GetLocalizedTitle() const;
    virtual std::string GetLocalizedMessage() const;
    std::string GetLocalizedHint() const;  // empty when it has none
    virtual std::string GetIco() const;
    virtual int PieceId() const { return -1; }  // the piece type that it is about; -1 or 0: any, or none

    void Hint();  // shows on the board how to go on with it

    std::string Kind() const;  // the name of its class in tables

    // For saves: id, state and progress as one packed text.
    std::string Serialize();
    bool Deserialize(std::string_view packed);

    void Describe(Members& m) override;

protected:
    virtual void PackProgress(Packed&) {}
};

class TaskDummyEntity : public TaskEntity {  // never done by itself
public:
    bool Check() override { return false; }
};

class TaskCounterEntity : public TaskEntity {
public:
    CompareOperatorType CompareOperator = CompareOperatorType::GreaterOrEqual;
    int TargetMin = 0, TargetMax = 0;  // a target drawn at random

    int CurrentValue() const { return current_; }
    void SetCurrentValue(int value);  // the only way to progress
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
    virtual int CalculateDynamicTarget() { return 0; }  // asked once, when the target is first needed
    virtual void ChooseTarget();                        // after reading, where none was given

private:
    int current_ = 0, target_ = 0;
    bool dynamic_target_known_ = false;
};
