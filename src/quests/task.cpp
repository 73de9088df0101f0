#include "quests/task.h"
#include <fmt/format.h>
#include "core/localization.h"
#include "core/packed.h"
#include "engine/base/enum_names.h"
#include "engine/system/random.h"
#include "quests/packed_id.h"

namespace {
const InRecords<QuestDescriptionComponent> description("QuestDescriptionComponent");
const InRecords<TaskDummyEntity> dummy("TaskDummyEntity");

std::string Localized(const std::string& key) { return LocalizationService::Get(key, key); }
}  // namespace

void TaskEntity::Start() {
    if (State != QuestState::Pending) return;
    State = QuestState::New;
    OnChanged(*this);
}

void TaskEntity::SetClaimedState() {
    if (State == QuestState::Claimed) return;
    if (State != QuestState::Completed)
        throw std::invalid_argument(fmt::format("Can't set Claimed state when task is in '{}' state!",
                                                kEnumNames<QuestState>[static_cast<std::size_t>(State)]));
    State = QuestState::Claimed;
    OnChanged(*this);
}

bool TaskEntity::CheckStartConditions() const {
    return std::ranges::all_of(StartConditions, [](auto& condition) { return condition->Check(); });
}

std::string TaskEntity::GetLocalizedTitle() const {
    const auto texts = GetComponent<QuestDescriptionComponent>();
    return texts ? Localized(texts->Title) : "";
}
std::string TaskEntity::GetLocalizedMessage() const {
    const auto texts = GetComponent<QuestDescriptionComponent>();
    return texts ? Localized(texts->Message) : "";
}
std::string TaskEntity::GetLocalizedHint() const {
    const auto texts = GetComponent<QuestDescriptionComponent>();
    return texts && !texts->Hint.empty() ? Localized(texts->Hint) : "";
}
std::string TaskEntity::GetIco() const {
    const auto texts = GetComponent<QuestDescriptionComponent>();
    return texts ? texts->Ico : "";
}

void TaskEntity::Hint() {
    if (const auto hints = TaskHintsService::Current()) hints->Show(*this);
}

std::string TaskEntity::Kind() const { return std::string(RecordKinds::NameOf(*this)); }

std::string TaskEntity::Serialize() {
    Packed p;
    PackId(p, Id);
    auto state = static_cast<std::int32_t>(State);
    p(state);
    PackProgress(p);
    return ToUtf8(p.Text());
}
bool TaskEntity::Deserialize(std::string_view packed) {
    Packed p(ToUtf16(packed));
    PackId(p, Id);
    std::int32_t state = 0;
    p(state);
    State = static_cast<QuestState>(state);
    PackProgress(p);
    return p.Good();
}

void TaskEntity::Describe(Members& m) {
    m("Id", Id)("State", State)("Order", Order)("Group", Group)("StartConditions", StartConditions);
    DescribeComponents(m);
}

void TaskCounterEntity::SetCurrentValue(int value) {
    if (value == current_) return;
    if (State == QuestState::New) State = QuestState::InProgress;
    current_ = value;
    Check();
    OnChanged(*this);
}

int TaskCounterEntity::TargetValue() {
    if (HasDynamicTarget() && !std::exchange(dynamic_target_known_, true)) target_ = CalculateDynamicTarget();
    return target_;
}

bool TaskCounterEntity::Compare(int current, int target) const {
    switch (CompareOperator) {
        case CompareOperatorType::GreaterOrEqual:
            return current >= target;
        case CompareOperatorType::LessOrEqual:
            return current <= target;
        case CompareOperatorType::GreaterThan:
            return current > target;
        case CompareOperatorType::LessThan:
            return current < target;
        case CompareOperatorType::Equal:
            return current == target;
        case CompareOperatorType::NotEqual:
            return current != target;
    }
    throw std::out_of_range("unknown CompareOperator");
}

bool TaskCounterEntity::Check() {
    if (IsCompletedOrClaimed(State)) return true;
    if (!IsInProgress(State) || !Compare(current_, TargetValue())) return false;
    State = QuestState::Completed;
    return true;
}

void TaskCounterEntity::ChooseTarget() {
    if (HasDynamicTarget()) {
        dynamic_target_known_ = target_ != 0;
    } else if (target_ == 0) {
        const bool range = 0 < TargetMin && TargetMin <= TargetMax;
        target_ = range ? Random::Shared().Between(TargetMin, TargetMax) : 1;
    }
}

void TaskCounterEntity::PackProgress(Packed& p) {
    p(current_);
    if (p.Reading() ? !p.AtEnd() : TargetMin > 0 || TargetMax > 0 || HasDynamicTarget()) {
        std::u16string mark = u"A";
        p(mark, 1);
        std::int32_t target = p.Reading() ? 0 : TargetValue();
        p(target);
        target_ = target;
    }
    if (p.Reading()) ChooseTarget();
}

void TaskCounterEntity::Describe(Members& m) {
    TaskEntity::Describe(m);
    m("CurrentValue", current_)("TargetValue", target_)("TargetMin", TargetMin)("TargetMax", TargetMax);
    m("CompareOperator", CompareOperator);
    if (m.Reading()) ChooseTarget();
}
