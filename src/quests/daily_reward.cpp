#include "quests/daily_reward.h"
#include <algorithm>
#include "core/data_mapper.h"
#include "engine/system/plain_text.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"

namespace {
constexpr auto kUnlockedByQuest = "66_CreatePiece_NPC_B3";  // The first gift is offered after this quest.
constexpr int kRewardDay = 86400, kShortestDay = 3600;      // In seconds.
}  // namespace

std::string DailyRewardSaveItem::Serialize() const {
    return (IsActivated ? "1;" : "0;") + std::to_string(Day) + ";" + std::to_string(TimerStart);
}
bool DailyRewardSaveItem::Deserialize(std::string_view text) {
    const auto parts = Split(text, ';', Empty::Drop);
    const auto day = parts.size() == 3 ? ReadLong(parts[1]) : std::nullopt;
    const auto start = parts.size() == 3 ? ReadLong(parts[2]) : std::nullopt;
    if (!day || !start || !std::in_range<int>(*day)) return false;
    *this = {parts[0] == "1", static_cast<int>(*day), *start};
    return true;
}

void DailyRewardDataManager::Reload() {
    quests_.Stop();
    Defs.clear();
    auto table = HybridConfigDataMapper("configs/daily.data").LoadData<std::vector<DailyRewardDef>>();
    if (table) Defs = *std::move(table);
    else LogBook::Warning("DailyRewardDataManager: " + table.error());
    const auto save = Saved<DailyRewardSaveComponent>();
    if (!save) return;
    Day = save->Data.Day >= 0 && save->Data.Day < std::ssize(Defs) ? save->Data.Day : 0;
    IsActivated = save->Data.IsActivated;
}

void DailyRewardDataManager::Start() {
    const auto save = Saved<DailyRewardSaveComponent>();
    const auto quests = GameData<QuestsDataManager>();
    if (IsActivated)
        StartTimer(save ? DateTime::OfUnix(save->Data.TimerStart) : DateTimeExtension::GetCurrentTime(false));
    else if (quests && quests->IsQuestCompleted(kUnlockedByQuest)) Begin();
    else if (quests)
        quests_ = quests->OnQuestStateChanged.Connect(this, [this](QuestEntity& quest, TaskEntity*) {
            if (quest.Id == kUnlockedByQuest && quest.State == QuestState::Claimed) Begin();
        });
}
void DailyRewardDataManager::Begin() {
    quests_.Stop();
    Day = 0;
    ShowWindow();
}
void DailyRewardDataManager::ShowWindow() {
    DefaultSafeQueueBuilder::BuildAndRun("DailyReward", SafeQueuePriority::DEFAULT, true,
                                         {this, [this] { UIService::Current()->ShowWindow(DailyRewards{Defs, Day}); }});
}

DateTime DailyRewardDataManager::StartOfDay(DateTime now) {
    const auto midnight = now.Midnight(),
               end = std::max(midnight + TimeSpan::Of(kRewardDay), now + TimeSpan::Of(kShortestDay));
    return end + TimeSpan::Of(-kRewardDay);
}
void DailyRewardDataManager::ClaimCurrentDay() {
    IsActivated = true;
    Day = Day + 1 < std::ssize(Defs) ? Day + 1 : 0;
    const auto now = DateTimeExtension::GetCurrentTime(false);
    StartTimer(StartOfDay(Timer && Timer->IsStarted ? std::max(now, Timer->CompleteTime) : now));
}
void DailyRewardDataManager::StartTimer(DateTime start) {
    if (!Timer) Timer = Add<TimerComponent>();
    Timer->UseUTC = false;
    Timer->Tag = "dailyReward";
    Timer->Delay = kRewardDay;
    Timer->Start(start);
    if (const auto save = Saved<DailyRewardSaveComponent>()) save->Data = {IsActivated, Day, start.Unix()};
    MarkUnsaved();
}
