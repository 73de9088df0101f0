// The daily tasks: a few that are drawn from a pool, and one that counts the others. Each task has its own reward.
#pragma once
#include "quests/quest.h"
#include "quests/task_kinds.h"

class DailyQuestEntity : public QuestEntity {
public:
    static constexpr std::string_view kId = "Daily";

    // True while the window with the daily tasks is open: the next day's tasks replace them only when the window
    // closes.
    bool Immortal = false;

    // The task that counts the others; null if there is none.
    Handle<TaskCompleteDailyTaskEntity> GetAllClearTask() const;
    bool IsAllTasksClaimed(bool exceptClearAll) const;
    void ForceCheckActiveTasks() override;

protected:
    std::vector<Handle<TaskEntity>> SelectActiveTasks() override;
    void StartActiveTasks() override;
    void UpdateState() override;
    std::vector<Handle<TaskEntity>> SavedTasks() const override { return ActiveTasks(); }
};
