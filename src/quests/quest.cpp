#include "quests/quest.h"
#include <fmt/format.h>
#include <algorithm>
#include "engine/base/enum_names.h"
#include "quests/packed_id.h"
#include "quests/quest_words.h"
#include "world/treasures/portraits.h"

namespace {
const InRecords<QuestRewardComponent> reward("QuestRewardComponent");
const InRecords<QuestIntroComponent> intro("QuestIntroComponent");
const InRecords<QuestOutroComponent> outro("QuestOutroComponent");
const InRecords<QuestEntity> plain("QuestEntity");
const InRecords<StoryQuestEntity> story("StoryQuestEntity");
const InRecords<RecurringQuestEntity> recurring("RecurringQuestEntity");

[[noreturn]] void Refuse(const char* wanted, QuestState state) {
    throw std::invalid_argument(fmt::format("Can't set {} state when quest is in '{}' state!", wanted,
                                            kEnumNames<QuestState>[static_cast<std::size_t>(state)]));
}
}  // namespace

void QuestEntity::AddTask(std::shared_ptr<TaskEntity> task) {
    task->OnChanged.Connect(this, [this](TaskEntity& changed) {
        UpdateState();
        OnChanged(*this, &changed);
    });
    tasks_.push_back(std::move(task));
}
Handle<TaskEntity> QuestEntity::GetTaskById(std::string_view id) const {
    const auto found = std::ranges::find(tasks_, id, [](auto& task) -> std::string_view { return task->Id; });
    return found == tasks_.end() ? nullptr : *found;
}
std::vector<CurrencyPair> RewardsOf(const ECSEntity& quest) {
    const auto reward = quest.GetComponent<QuestRewardComponent>();
    return reward ? ReplaceSpareParts(reward->Value) : std::vector<CurrencyPair>();
}

void QuestEntity::Start() {
    if (State == QuestState::Pending) State = QuestState::New;
    active_ = SelectActiveTasks();
    StartActiveTasks();
}
std::vector<Handle<TaskEntity>> QuestEntity::SelectActiveTasks() {
    std::ranges::stable_sort(tasks_, {}, [](auto& task) { return task->Order; });
    if (active_order_ < 0 && !tasks_.empty()) active_order_ = tasks_.front()->Order;
    std::vector<Handle<TaskEntity>> active;
    for (const auto& task : tasks_)
        if (task->Order == active_order_) active.push_back(task);
    return active;
}
void QuestEntity::StartActiveTasks() {
    for (const auto& task : std::vector(active_)) task->Start();
}

void QuestEntity::UpdateState() {
    if (!IsInProgress(State)) return;
    if (std::ranges::any_of(tasks_, [](auto& task) { return task->State == QuestState::InProgress; }))
        State = QuestState::InProgress;
    if (std::ranges::all_of(tasks_, [](auto& task) { return IsCompletedOrClaimed(task->State); }))
        State = QuestState::Completed;
}
void QuestEntity::ForceCheckActiveTasks() {
    for (const auto& task : active_)
        if (!IsCompletedOrClaimed(task->State) && task->Check()) return UpdateState();
}

void QuestEntity::ConnectToBoard() {
    for (const auto& task : active_) task->ConnectToBoard();
}
void QuestEntity::DisconnectFromBoard() {
    for (const auto& task : active_) task->DisconnectFromBoard();
}

void QuestEntity::SetClaimedState() {
    if (State == QuestState::Claimed) return;
    if (State != QuestState::Completed) Refuse("Claimed", State);
    State = QuestState::Claimed;
    OnChanged(*this, nullptr);
}
void QuestEntity::SetInProgressState() {
    if (State == QuestState::InProgress) return;
    if (IsCompletedOrClaimed(State)) Refuse("InProgress", State);
    State = QuestState::InProgress;
    OnChanged(*this, nullptr);
}
void QuestEntity::ForceComplete(bool notify) {
    if (State == QuestState::Claimed) return;
    State = QuestState::Completed;
    if (notify) OnChanged(*this, nullptr);
}
int QuestEntity::GetCompletedTasksCount() const {
    return static_cast<int>(
        std::ranges::count_if(active_, [](auto& task) { return IsCompletedOrClaimed(task->State); }));
}
int QuestEntity::GetClaimedTasksCount() const {
    return static_cast<int>(
        std::ranges::count_if(active_, [](auto& task) { return task->State == QuestState::Claimed; }));
}

std::vector<std::string> QuestEntity::Serialize() {
    Packed p;
    PackId(p, Id);
    auto state = static_cast<std::int32_t>(State);
    p(state)(active_order_);
    std::vector<std::string> packed{ToUtf8(p.Text())};
    for (const auto& task : SavedTasks()) packed.push_back(task->Serialize());
    return packed;
}
void QuestEntity::Load(const std::vector<std::string>& packed) {
    for (std::size_t i = 0; i < packed.size(); ++i) {
        if (i == 0) {
            Packed p(ToUtf16(packed[i]));
            std::int32_t state = 0;
            PackId(p, Id);
            p(state)(active_order_);
            State = static_cast<QuestState>(state);
        } else if (const auto task = GetTaskById(PackedId(packed[i]))) {
            task->Deserialize(packed[i]);
            loaded_.push_back(task);
        }
    }
}

void QuestEntity::Describe(Members& m) {
    m("Id", Id)("State", State)("ActiveTasksOrder", active_order_)("TaskDefs", TaskDefs);
    DescribeComponents(m);
}
