// A quest: its tasks, its rewards and its state, which follows from the states of the tasks. QuestsDataManager creates
// quests from the tables and owns them until they are finished.
#pragma once
#include "core/currency_pair.h"
#include "quests/task.h"

class QuestRewardComponent : public Component<QuestRewardComponent>, public IECSSerializeable {
public:
    std::vector<CurrencyPair> Value;
    void Describe(Members& m) override { m("Value", Value); }
};

// What a quest or a daily task pays now: coins instead of parts of the portrait of an islander who is awake.
std::vector<CurrencyPair> RewardsOf(const ECSEntity& quest);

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
    Signal<QuestEntity&, TaskEntity*> OnChanged;  // The task is null if the quest itself has changed.

    void AddTask(std::shared_ptr<TaskEntity> task);
    const std::vector<std::shared_ptr<TaskEntity>>& Tasks() const { return tasks_; }
    // Only active tasks can make progress.
    const std::vector<Handle<TaskEntity>>& ActiveTasks() const { return active_; }
    Handle<TaskEntity> FirstTask() const { return tasks_.empty() ? nullptr : tasks_.front(); }
    Handle<TaskEntity> GetTaskById(std::string_view id) const;
    std::vector<CurrencyPair> Rewards() const { return RewardsOf(*this); }

    void Start();
    virtual void ForceCheckActiveTasks();  // Checks whether active tasks are done already.
    void ConnectToBoard();
    void DisconnectFromBoard();

    void SetClaimedState();              // Throws if the quest isn't completed yet.
    void SetInProgressState();           // Throws if the quest is completed.
    void ForceComplete(bool notify);     // No effect if the reward was given already.
    int GetCompletedTasksCount() const;  // Counts active tasks that are completed or claimed.
    int GetClaimedTasksCount() const;

    // For saves: one packed text for the quest, then one for each task.
    std::vector<std::string> Serialize();
    void Load(const std::vector<std::string>& packed);  // Call before Start(). Ignores tasks that no longer exist.

    void Describe(Members& m) override;

protected:
    virtual std::vector<Handle<TaskEntity>> SelectActiveTasks();
    virtual void StartActiveTasks();
    virtual void UpdateState();
    virtual std::vector<Handle<TaskEntity>> SavedTasks() const { return {tasks_.begin(), tasks_.end()}; }
    std::vector<Handle<TaskEntity>> loaded_;  // The tasks found in the save, in saved order.
    int active_order_ = -1;

private:
    std::vector<std::shared_ptr<TaskEntity>> tasks_;
    std::vector<Handle<TaskEntity>> active_;
};

class StoryQuestEntity : public QuestEntity {};      // Can be done only once, or once each season.
class RecurringQuestEntity : public QuestEntity {};  // Errands: offered again and again, one at a time.
