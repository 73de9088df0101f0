// The tasks of a day: a few drawn from a pool, and one that counts the others. Each pays by itself.
#pragma once
#include "quests/quest.h"
#include "quests/task_kinds.h"

class DailyQuestEntity : public QuestEntity {
public:
    static constexpr std::string_view kId = "Daily";

    bool Immortal = false;  // while its window is open the end of the day doesn't replace it

    Handle<TaskCompleteDailyTaskEntity> GetAllClearTask() const;  // none where the table has none
    bool IsAllTasksClaimed(bool exceptClearAll) const;
    void ForceCheckActiveTasks() override;

protected:
    std::vector<Handle<TaskEntity>> SelectActiveTasks() override;
    void StartActiveTasks() override;
    void UpdateState() override;
    std::vector<Handle<TaskEntity>> SavedTasks() const override { return ActiveTasks(); }
};
