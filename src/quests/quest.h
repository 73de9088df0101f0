// A quest: tasks, what it pays, and how far it has come, which follows from its tasks. Made by the quest engine from
// the tables (quests_data_manager.h), which owns it from its start until its reward is given.
#pragma once
#include "core/currency_pair.h"
#include "quests/task.h"

class QuestRewardComponent : public Component<QuestRewardComponent>, public IECSSerializeable {
public:
    std::vector<CurrencyPair> Value;
    void Describe(Members& m) override { m("Value", Value); }
};

std::vector<CurrencyPair> RewardsOf(const ECSEntity& quest);  // or of a task of the day

struct TaskDef {
    std::string TaskId;
    int Order = 0;
    void Describe(Members& m) { m("TaskId", TaskId)("Order", Order); }
};

class QuestEntity : public Component<QuestEntity, ECSEntity>, public IECSSerializeable {
public:
    std::string Id;
    QuestState State = QuestState::Pending;
    std::vector<TaskDef> TaskDefs;
    Signal<QuestEntity&, TaskEntity*> OnChanged;  // no task: the quest itself

    void AddTask(std::shared_ptr<TaskEntity> task);
    const std::vector<std::shared_ptr<TaskEntity>>& Tasks() const { return tasks_; }
    const std::vector<Handle<TaskEntity>>& ActiveTasks() const { return active_; }  // what the player sees
    Handle<TaskEntity> FirstTask() const { return tasks_.empty() ? nullptr : tasks_.front(); }
    Handle<TaskEntity> GetTaskById(std::string_view id) const;
    std::vector<CurrencyPair> Rewards() const { return RewardsOf(*this); }

    void Start();
    virtual void ForceCheckActiveTasks();  // may be done already
    void ConnectToBoard();
    void DisconnectFromBoard();

    void SetClaimedState();              // throws unless it is completed
    void SetInProgressState();           // throws once it is completed
    void ForceComplete(bool tell);       // unless it is claimed
    int GetCompletedTasksCount() const;  // of the active ones, claimed or not
    int GetClaimedTasksCount() const;

    // For saves: packed texts, of the quest and of its tasks.
    std::vector<std::string> Serialize();
    void Load(const std::vector<std::string>& packed);  // before Start; passes over tasks that are no more

    void Describe(Members& m) override;

protected:
    virtual std::vector<Handle<TaskEntity>> SelectActiveTasks();
    virtual void StartActiveTasks();
    virtual void UpdateState();
    virtual std::vector<Handle<TaskEntity>> SavedTasks() const { return {tasks_.begin(), tasks_.end()}; }
    std::vector<Handle<TaskEntity>> loaded_;  // tasks that were saved, in that order
    int active_order_ = -1;

private:
    std::vector<std::shared_ptr<TaskEntity>> tasks_;
    std::vector<Handle<TaskEntity>> active_;
};

class StoryQuestEntity : public QuestEntity {};      // once for good
class RecurringQuestEntity : public QuestEntity {};  // a small errand, again and again, one at a time
