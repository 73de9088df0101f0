#include "windows/quests/quest_picture.h"
#include "board/piece_type.h"
#include "economy/currency_text.h"
#include "quests/task_kinds.h"

namespace {
const InTemplates<QuestPicture> registered("QuestPicture");
constexpr const char *kToDo = "FE4704", *kDone = "783000";

std::string InNumbers(const std::string& text) {
    return R"(<font="POETSENONE-REGULAR SDF" material="POETSENONE-REGULAR Number Default Brown">)" + text + "</font>";
}
// Null if the task counts nothing. Also null for the task of a season: its progress is the position in a chain.
TaskCounterEntity* CounterOf(TaskEntity& task) {
    return dynamic_cast<TaskSeasonalPieceEntity*>(&task) ? nullptr : dynamic_cast<TaskCounterEntity*>(&task);
}
}  // namespace

std::string QuestLook::Icon(const TaskEntity& task) {
    if (auto icon = task.GetIco(); !icon.empty()) return icon;
    if (const auto* currency = dynamic_cast<const TaskCurrencyEntity*>(&task);
        currency && !currency->CurrencyName.empty())
        return CurrencyText::Icon(currency->CurrencyName);
    return task.PieceId() > 0 ? PieceType::Parse(task.PieceId()) : "codexQuestion";
}
std::string QuestLook::Progress(TaskEntity& task) {
    int there = 0, target = 0;
    if (auto* counter = CounterOf(task)) {
        there = counter->CurrentValue();
        target = counter->TargetValue();
    } else if (const auto* season = dynamic_cast<const TaskSeasonalPieceEntity*>(&task)) {
        const auto way = season->HowFar();
        there = way.Gone;
        target = way.All;
    } else return "";
    const bool done = IsCompletedOrClaimed(task.State);
    return InNumbers(std::string("<color=#") + (done ? kDone : kToDo) + ">" +
                     std::to_string(done ? target : std::min(there, target)) + "</color><color=#" + kDone + ">/" +
                     std::to_string(target) + "</color>");
}
std::string QuestLook::Amount(TaskEntity& task) {
    auto* counter = CounterOf(task);
    return counter ? InNumbers("x" + std::to_string(counter->TargetValue())) : "";
}

void QuestPicture::Describe(Fields<QuestPicture>& f) {
    f.Bind("icon", &QuestPicture::icon_).Bind("amount", &QuestPicture::amount_);
    f.Bind("shine", &QuestPicture::shine_).Bind("checkmark", &QuestPicture::checkmark_);
}
void QuestPicture::Show(const QuestEntity& quest, bool done) {
    const auto task = quest.FirstTask();
    icon_->Show(task ? QuestLook::Icon(*task) : "");
    amount_->SetText(task ? QuestLook::Amount(*task) : "");
    shine_->SetActive(true);
    checkmark_->SetActive(done);
}
