#include "quests/daily_quest.h"
#include <algorithm>
#include <climits>
#include "engine/system/random.h"

namespace {
const InRecords<DailyQuestEntity> registered("DailyQuestEntity");

constexpr struct {
    TaskGroup group;
    int count;
} kDraw[] = {{TaskGroup::Permanent, INT_MAX}, {TaskGroup::Easy, 1}, {TaskGroup::Normal, 2}, {TaskGroup::Hard, 1}};

bool IsAllClear(const Handle<TaskEntity>& task) {
    return dynamic_cast<const TaskCompleteDailyTaskEntity*>(task.Get()) != nullptr;
}
}  // namespace

Handle<TaskCompleteDailyTaskEntity> DailyQuestEntity::GetAllClearTask() const {
    for (const auto& task : Tasks())
        if (const auto all_clear = std::dynamic_pointer_cast<TaskCompleteDailyTaskEntity>(task)) return all_clear;
    return nullptr;
}
bool DailyQuestEntity::IsAllTasksClaimed(bool exceptClearAll) const {
    return std::ranges::all_of(ActiveTasks(), [&](const Handle<TaskEntity>& task) {
        return task->State == QuestState::Claimed || (exceptClearAll && IsAllClear(task));
    });
}

std::vector<Handle<TaskEntity>> DailyQuestEntity::SelectActiveTasks() {
    active_order_ = 0;
    if (!loaded_.empty()) return loaded_;
    Handle<TaskEntity> all_clear;
    for (const auto& task : Tasks())
        if (task->Group == TaskGroup::None) all_clear = IsAllClear(task) ? task : nullptr;
    std::vector<Handle<TaskEntity>> drawn;
    for (const auto& [group, count] : kDraw) {
        std::vector<Handle<TaskEntity>> pool;
        for (const auto& task : Tasks())
            if (task->Group == group && task->CheckStartConditions()) pool.push_back(task);
        for (int i = 0; i < count && !pool.empty(); ++i) {
            const auto at = group == TaskGroup::Permanent ? 0 : Random::Shared().Below(static_cast<int>(pool.size()));
            drawn.push_back(pool[static_cast<std::size_t>(at)]);
            pool.erase(pool.begin() + at);
        }
    }
    if (all_clear) drawn.push_back(all_clear);
    return drawn;
}
void DailyQuestEntity::StartActiveTasks() {
    if (const auto all_clear = std::ranges::find_if(ActiveTasks(), IsAllClear); all_clear != ActiveTasks().end())
        static_cast<TaskCompleteDailyTaskEntity&>(**all_clear)
            .SetTargetValue(static_cast<int>(ActiveTasks().size()) - 1);
    QuestEntity::StartActiveTasks();
}

void DailyQuestEntity::UpdateState() {
    const auto all = [this](bool (*holds)(QuestState)) {
        return std::ranges::all_of(ActiveTasks(), [&](auto& task) { return holds(task->State); });
    };
    if (IsInProgress(State)) {
        if (std::ranges::any_of(ActiveTasks(), [](auto& task) { return task->State == QuestState::InProgress; }))
            State = QuestState::InProgress;
        if (all(IsCompletedOrClaimed)) State = QuestState::Completed;
    }
    if (State == QuestState::Completed && all([](QuestState s) { return s == QuestState::Claimed; }))
        State = QuestState::Claimed;
}
void DailyQuestEntity::ForceCheckActiveTasks() {
    QuestEntity::ForceCheckActiveTasks();
    if (const auto all_clear = GetAllClearTask()) all_clear->CalculateCurrentValue();
}
