// The daily tasks: a few tasks that are drawn from a pool, and one task to complete all the others. Each task has its
// own reward.
#pragma once
#include "quests/quest.h"
#include "quests/task_kinds.h"

class DailyQuestEntity : public QuestEntity {
public:
    static constexpr std::string_view kId = "Daily";

    // While true, the tasks of a new day don't replace these tasks. True while the window of the daily tasks is open.
    bool Immortal = false;

    // The task to complete all other daily tasks. Null if there is none.
    Handle<TaskCompleteDailyTaskEntity> GetAllClearTask() const;
    bool IsAllTasksClaimed(bool exceptClearAll) const;
    void ForceCheckActiveTasks() override;

protected:
    std::vector<Handle<TaskEntity>> SelectActiveTasks() override;
    void StartActiveTasks() override;
    void UpdateState() override;
    std::vector<Handle<TaskEntity>> SavedTasks() const override { return ActiveTasks(); }
};
