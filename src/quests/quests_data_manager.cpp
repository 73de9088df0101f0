#include "quests/quests_data_manager.h"
#include <algorithm>
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_flyer.h"
#include "core/analytics.h"
#include "core/currency.h"
#include "core/local_notifications.h"
#include "core/timer.h"
#include "economy/currency_helper.h"
#include "economy/purse.h"
#include "engine/base/holds.h"
#include "engine/system/random.h"
#include "fields/field_data_manager.h"
#include "fields/fogs_data_manager.h"
#include "progress/codex.h"
#include "quests/packed_id.h"
#include "quests/quest_dialogs.h"
#include "quests/quest_save.h"
#include "quests/task_kinds.h"
#include "trade/looked_at.h"
#include "ui/safe_queue.h"

namespace {
const InRecords<QuestStarterEntity> registered("QuestStarterEntity");
constexpr int kDay = 86400, kDayBegins = 3600;  // seconds; at one in the morning

void AddOnce(std::vector<std::string>& ids, const std::string& id) {
    if (!Holds(ids, id)) ids.push_back(id);
}
bool WaitsForLevel(const QuestEntity& quest) {
    const auto* task = dynamic_cast<const TaskClearFogEntity*>(quest.FirstTask().Get());
    const auto fogs = GameData<FogsDataManager>();
    const auto at = task && fogs ? fogs->GetFogPositionByUid(task->FogId()) : std::nullopt;
    return at && !fogs->IsLevelReached(*fogs->GetDef(*at));
}
// The story asks for it within two levels, or with a fog that she could lift so many levels later: an errand that is
// drawn now may still be open then.
bool ComesSoon(const QuestStarterEntity& starter, int fog_levels) {
    const int level = CurrencyHelper::Balance(Currency::Level);
    return std::ranges::any_of(starter.Conditions, [level, fog_levels](auto& condition) {
        return HoldsSoon(*condition, level + 2, level + fog_levels);
    });
}
auto WithId(const auto& quests, std::string_view id) {
    return std::ranges::find_if(quests, [id](auto& quest) { return quest->Id == id; });
}
}  // namespace

// ---- tables and saves

void QuestsDataManager::Reload() {
    StopDailyTimer();
    OnActiveQuestsListChanged.Clear();
    starters_.clear(), active_.clear(), pending_.clear(), pending_starters_.clear(), finished_.clear();
    loaded_ = quests_.Read(*Hub(), "quests") && tasks_.Read(*Hub(), "questTasks");
    if (!loaded_) return;  // an island without quests, or none that can be played now
    FieldRecords starters;
    starters.Read(*Hub(), "questStarters");
    for (const auto& id : starters.Ids())
        if (auto starter = starters.Make<QuestStarterEntity>(id)) {
            std::erase_if(starter->QuestToStartIds, [this](auto& quest) { return !IsQuestDefined(quest); });
            starters_.push_back(std::move(starter));
        }
    const auto field = Hub()->Profile ? Hub()->Profile->Field() : nullptr;
    if (const auto save = field ? field->GetComponent<QuestSaveComponent>() : nullptr; save) Restore(*save);
}

void QuestsDataManager::Restore(const QuestSaveComponent& save) {
    finished_ = save.FinishedQuests;
    DailyQuestRewardIndex = save.DailyQuestRewardIndex;
    DailyQuestCompletedCount = save.DailyQuestCompletedCount;
    pending_starters_ = save.PendingRecurringStarterIds;
    for (const auto& saved : save.PendingRecurringQuests)
        if (const auto quest = saved.Data.empty() ? nullptr : InstantiateQuest(PackedId(saved.Data[0])))
            quest->Load(saved.Data);
    for (const auto& saved : save.ActiveQuests)
        if (saved.Data.empty() || !StartQuestById(PackedId(saved.Data[0]), &saved.Data))
            LogBook::Warning("A quest is left out: " + (saved.Data.empty() ? "" : PackedId(saved.Data[0])));
    if (DailyQuest()) daily_start_ = save.DailyTimerStart;
    for (const auto& quest : std::vector(active_)) quest->ForceCheckActiveTasks();
}

void QuestsDataManager::Save(QuestSaveComponent& save) const {
    const auto pack = [](const auto& quests) {
        std::vector<QuestSaveData> packed;
        for (const auto& quest : quests) packed.push_back({quest->Serialize()});
        return packed;
    };
    std::erase_if(save.ActiveQuests, [this](const QuestSaveData& saved) {
        return saved.Data.empty() || IsQuestDefined(PackedId(saved.Data[0]));
    });
    std::ranges::move(pack(active_), std::back_inserter(save.ActiveQuests));
    save.PendingRecurringQuests = pack(pending_);
    save.PendingRecurringStarterIds = pending_starters_;
    save.FinishedQuests = finished_;
    save.DailyTimerStart = DailyTimer() ? DailyTimer()->StartTimeLong() : 0;
    save.DailyQuestRewardIndex = DailyQuestRewardIndex;
    save.DailyQuestCompletedCount = DailyQuestCompletedCount;
}

// ---- questions

Handle<QuestEntity> QuestsDataManager::GetActiveQuestById(std::string_view id) const {
    const auto found = WithId(active_, id);
    return found == active_.end() ? nullptr : *found;
}
std::vector<Handle<QuestEntity>> QuestsDataManager::ToHandIn() const {
    std::vector<Handle<QuestEntity>> done;
    for (const auto& quest : active_)
        if (quest->State == QuestState::Completed && !dynamic_cast<DailyQuestEntity*>(quest.get()))
            done.emplace_back(quest);
    return done;
}
bool QuestsDataManager::IsQuestCompleted(std::string_view id) const { return Holds(finished_, id); }
const QuestStarterEntity* QuestsDataManager::GetQuestStarterById(std::string_view id) const {
    const auto found = WithId(starters_, id);
    return found == starters_.end() ? nullptr : found->get();
}
const QuestStarterEntity* QuestsDataManager::GetStarterOf(std::string_view quest) const {
    const auto found = std::ranges::find_if(starters_, [&](auto& s) { return Holds(s->QuestToStartIds, quest); });
    return found == starters_.end() ? nullptr : found->get();
}
std::shared_ptr<QuestEntity> QuestsDataManager::InstantiateQuest(std::string_view id) {
    if (const auto found = WithId(pending_, id); found != pending_.end()) return *found;
    auto quest = MakeQuest(id);
    if (dynamic_cast<RecurringQuestEntity*>(quest.get())) pending_.push_back(quest);
    return quest;
}
std::shared_ptr<QuestEntity> QuestsDataManager::MakeQuest(std::string_view id) const {
    const auto quest = quests_.Make<QuestEntity>(id);
    if (!quest) return nullptr;
    for (const auto& def : quest->TaskDefs)
        if (auto task = tasks_.Make<TaskEntity>(def.TaskId)) {
            task->Order = def.Order;
            quest->AddTask(std::move(task));
        }
    return quest;
}

std::vector<std::string> QuestsDataManager::OfferedQuests() const {
    std::vector<std::string> ids;
    for (const auto& starter : starters_)
        for (const auto& id : starter->QuestToStartIds) AddOnce(ids, id);
    return ids;
}

// ---- what comes next

void QuestsDataManager::ConnectToBoard() {
    connected_ = true;
    const auto board = FirstBoard();
    board->BoardLogic()->PieceFlyer()->OnReachedForQuests.Connect(
        this, [board](Piece& piece) { board->Events().Raise(PieceBuilt{piece.PieceType()}); });
    // What starters may wait for.
    if (const auto fogs = GameData<FogsDataManager>()) fogs->OnCleared.Connect(this, [this] { StartNewQuestsIfAny(); });
    if (const auto codex = GameData<CodexDataManager>())
        codex->OnNewItemUnlocked.Connect(this, [this] { StartNewQuestsIfAny(); });
    if (const auto purse = PurseService::Current())
        purse->OnDeal.Connect(this, [this](const Deal& deal) {
            if (deal.Product == Currency::Level) StartNewQuestsIfAny();
        });
    StartNewQuestsIfAny();
    for (const auto& quest : std::vector(active_)) {
        quest->ConnectToBoard();
        if (quest->State == QuestState::Completed) QueueHandIn(*quest);
    }
    StartDailyTimer();
}

void QuestsDataManager::StartNewQuestsIfAny() {
    const auto offer = [this] {
        if (!ToHandIn().empty()) return;  // the talk that thanks for it goes on to what comes next
        OpenDailyTasks();
        if (const auto next = CheckConditions(); !next.QuestIds.empty()) QuestDialogs::Offer(next);
    };
    constexpr auto kOffer = "StartNewQuestsIfAny";
    const auto queue = QueueService::Current();
    const double breath = Breath();
    if (queue && queue->IsActionScheduled(kOffer) && breath >= offers_after_) return;  // more finds don't put it off
    offers_after_ = breath;
    LookedAt::Then(kOffer, {this, offer}, breath);
}
double QuestsDataManager::Breath() const {
    const auto is_open = [](auto& quest) {
        const bool is_daily = dynamic_cast<const DailyQuestEntity*>(quest.get());
        return !is_daily && !IsCompletedOrClaimed(quest->State) && !WaitsForLevel(*quest);
    };
    return std::ranges::any_of(active_, is_open) ? LookedAt::kBreath : 0;
}

bool QuestsDataManager::Fires(const QuestStarterEntity& starter) const {
    const auto free = [&](const std::string& id) {
        return !GetActiveQuestById(id) && (starter.Mode != QuestStarterMode::Once || !IsQuestCompleted(id));
    };
    return !starter.QuestToStartIds.empty() && std::ranges::all_of(starter.QuestToStartIds, free) &&
           std::ranges::all_of(starter.Conditions, [](auto& condition) { return condition->Check(); });
}

QuestOffer QuestsDataManager::CheckConditions() {
    QuestOffer offer;
    if (!connected_) return offer;
    const auto add = [&offer](const QuestStarterEntity& starter, const std::string& quest) {
        if (offer.StarterId.empty()) offer.StarterId = starter.Id;
        AddOnce(offer.QuestIds, quest);
    };
    bool silent = false;
    for (const auto& starter : starters_)
        if (starter->Mode == QuestStarterMode::Once && Fires(*starter))
            for (const auto& id : starter->QuestToStartIds) {
                if (starter->AllowSilentComplete && CheckSilentComplete(id)) {
                    finished_.push_back(id);
                    silent = true;
                } else {
                    add(*starter, id);
                }
            }
    if (silent) {
        SomethingToSave();
        OnSilentComplete();
        return CheckConditions();  // others may have waited for these
    }
    if (ActiveQuestsOf<RecurringQuestEntity>().empty())
        for (const auto* errand : Errands(offer.QuestIds)) add(*errand, errand->QuestToStartIds[0]);
    return offer;
}

std::vector<const QuestStarterEntity*> QuestsDataManager::Errands(const std::vector<std::string>& offered) {
    std::vector<const QuestStarterEntity*> errands;
    for (const auto& starter : starters_)
        if (starter->Mode == QuestStarterMode::Recurring && !starter->QuestToStartIds.empty())
            errands.push_back(starter.get());
    if (!pending_starters_.empty()) {
        std::erase_if(errands, [this](auto* errand) { return !Holds(pending_starters_, errand->Id); });
        if (errands.empty()) pending_starters_.clear();
        return errands;
    }

    std::vector<std::string> asked, later;  // by the story, now or soon, and behind the next fogs
    for (const auto& quest : active_)
        if (const auto task = quest->FirstTask(); task && !dynamic_cast<DailyQuestEntity*>(quest.get()))
            asked.push_back(task->Kind());
    for (const auto& id : offered) asked.push_back(GetRecurringQuestTypeStrById(id));
    for (const auto& starter : starters_)
        if (starter->Mode == QuestStarterMode::Once && ComesSoon(*starter, 2))
            for (const auto& id : starter->QuestToStartIds)
                (ComesSoon(*starter, 0) ? asked : later).push_back(GetRecurringQuestTypeStrById(id));

    const auto kind_of = [this](auto* errand) { return GetRecurringQuestTypeStrById(errand->QuestToStartIds[0]); };
    std::erase_if(errands, [&](auto* errand) {
        const auto kind = kind_of(errand);
        return kind.empty() || kind == last_errand_ || Holds(asked, kind) || !Fires(*errand);
    });
    if (errands.empty()) return errands;
    const auto is_later = [&](auto* errand) { return Holds(later, kind_of(errand)); };
    if (!std::ranges::all_of(errands, is_later)) std::erase_if(errands, is_later);
    errands = {Random::Shared().OneOf(errands)};
    pending_starters_.push_back(errands[0]->Id);
    return errands;
}

std::string QuestsDataManager::GetRecurringQuestTypeStrById(std::string_view id) const {
    const auto quest = quests_.Make<QuestEntity>(id);
    const auto task = quest && !quest->TaskDefs.empty() ? tasks_.Make<TaskEntity>(quest->TaskDefs[0].TaskId) : nullptr;
    return task ? task->Kind() : "";
}
bool QuestsDataManager::CheckSilentComplete(std::string_view id) {
    const auto quest = InstantiateQuest(id);
    if (!quest) return false;
    quest->Start();
    quest->ForceCheckActiveTasks();
    return quest->State == QuestState::Completed;
}

// ---- from start to end

void QuestsDataManager::StartQuests(const std::vector<std::string>& ids) {
    for (const auto& id : ids)
        if (const auto quest = StartQuestById(id, nullptr); quest && connected_) quest->ConnectToBoard();
}

std::shared_ptr<QuestEntity> QuestsDataManager::StartQuestById(std::string_view id,
                                                               const std::vector<std::string>* saved) {
    if (GetActiveQuestById(id)) return nullptr;
    const auto quest = InstantiateQuest(id);
    if (!quest) return nullptr;
    active_.push_back(quest);
    if (std::erase(pending_, quest) > 0)
        std::erase_if(pending_starters_, [&](auto& starter) {
            const auto* offered = GetQuestStarterById(starter);
            return offered && Holds(offered->QuestToStartIds, id);
        });
    // What happens while a saved quest is read is no news.
    const auto listen = [&] { quest->OnChanged.Connect(this, &QuestsDataManager::OnChanged); };
    if (saved) {
        quest->Load(*saved);
        quest->Start();
        listen();
    } else {
        listen();
    }
    OnActiveQuestsListChanged();
    if (!saved) quest->Start();
    SomethingToSave();
    return quest;
}

void QuestsDataManager::OnChanged(QuestEntity& quest, TaskEntity* task) {
    SomethingToSave();
    OnQuestStateChanged(quest, task);
    if (dynamic_cast<TaskCompleteDailyTaskEntity*>(task) && task->State == QuestState::Claimed)
        ++DailyQuestCompletedCount;
    if (quest.State == QuestState::Completed) QueueHandIn(quest);
}
void QuestsDataManager::QueueHandIn(QuestEntity& quest) {
    if (!connected_ || dynamic_cast<DailyQuestEntity*>(&quest)) return;  // the day's tasks pay one by one
    const auto hand_in = [&quest] {
        if (quest.State == QuestState::Completed) QuestDialogs::HandIn(quest);
    };
    constexpr double kCheckmark = 0.9;  // seconds, in which the list shows it and lets the card go
    LookedAt::Then("ShowQuestCompletedWindow_" + quest.Id, {&quest, hand_in}, Breath(), kCheckmark);
}

void QuestsDataManager::FinishQuest(std::string_view id) {
    const auto found = WithId(active_, id);
    if (found == active_.end()) return;
    const auto quest = *found;
    const bool claimed = quest->State == QuestState::Claimed;
    quest->SetClaimedState();
    std::erase(active_, quest);
    const bool daily = dynamic_cast<DailyQuestEntity*>(quest.get());
    if (daily) {
        if (claimed) ++DailyQuestRewardIndex;
        StopDailyTimer();
    } else if (dynamic_cast<RecurringQuestEntity*>(quest.get())) {
        last_errand_ = quest->FirstTask() ? quest->FirstTask()->Kind() : "";
    } else if (!dynamic_cast<TaskSeasonalPieceEntity*>(quest->FirstTask().Get())) {  // that comes again next year
        finished_.push_back(quest->Id);
    }
    quest->DisconnectFromBoard();
    quest->OnChanged.Disconnect(this);
    OnActiveQuestsListChanged();
    SomethingToSave();
    if (!daily) StartNewQuestsIfAny();
}

void QuestsDataManager::ForgetQuest(std::string_view id) {
    if (std::erase(finished_, id) == 0) return;
    OnActiveQuestsListChanged();
    SomethingToSave();
}

// ---- the tasks of the day

// Their lesson brings them with this quest. Where there is none, or it was passed over, they come by themselves.
void QuestsDataManager::OpenDailyTasks() {
    constexpr std::string_view from = "92_CreatePiece_NPC_C4";
    const bool lesson_is_over = TutorialProgressService::IsCompeted(Lesson::DailyTasks);
    if (lesson_is_over && !DailyQuest() && (GetActiveQuestById(from) || IsQuestCompleted(from))) StartNewDailyQuest();
}

Handle<DailyQuestEntity> QuestsDataManager::DailyQuest() const {
    const auto quests = ActiveQuestsOf<DailyQuestEntity>();
    return quests.empty() ? nullptr : quests[0];
}
Handle<TimerComponent> QuestsDataManager::DailyTimer() const { return GetComponent<TimerComponent>(); }
bool QuestsDataManager::HasDailyQuest() const {
    const auto field = GameData<FieldDataManager>();
    return field && field->Settings().DailyQuestEnabled;
}

std::size_t QuestsDataManager::TodaysGift() const {
    const auto all_clear = DailyQuest() ? DailyQuest()->GetAllClearTask() : nullptr;
    const auto gifts = all_clear ? RewardsOf(*all_clear).size() : 0;
    return gifts == 0 ? 0 : static_cast<std::size_t>(DailyQuestRewardIndex) % gifts;
}
std::shared_ptr<Earned> QuestsDataManager::ClaimDailyTasks(const std::vector<Handle<TaskEntity>>& tasks) const {
    std::vector<CurrencyPair> rewards;
    for (const auto& task : tasks) {
        if (task->State != QuestState::Completed) continue;
        const auto pays = RewardsOf(*task);
        if (!dynamic_cast<TaskCompleteDailyTaskEntity*>(task.Get()))
            std::ranges::copy(pays, std::back_inserter(rewards));
        else if (!pays.empty()) rewards.push_back(pays[TodaysGift()]);
        task->SetClaimedState();
    }
    auto earned = CurrencyHelper::Grant(rewards);
    std::erase_if(rewards, [](auto& reward) { return !Currency::GetCurrencyDef(reward.Currency); });  // not reported
    AnalyticsService::Current()->SendPurchase("screen_daily", "item1", {}, rewards);
    return earned;
}

void QuestsDataManager::StartNewDailyQuest() {
    if (!HasDailyQuest()) return;
    if (const auto old = DailyQuest()) {
        const auto earned = ClaimDailyTasks(old->ActiveTasks());
        DefaultSafeQueueBuilder::BuildAndRun({this, [this, earned] { OnDayPaid(*earned); }});
        old->ForceComplete(true);
        FinishQuest(DailyQuestEntity::kId);
    }
    StartQuests({std::string(DailyQuestEntity::kId)});
    if (connected_ && DailyQuest()) StartDailyTimer();
}

void QuestsDataManager::StartDailyTimer() {
    if (!HasDailyQuest()) return;
    StopDailyTimer();
    auto timer = New<TimerComponent>();
    timer->UseUTC = false;
    timer->Delay = kDay;
    timer->Tag = "daily";
    timer->OnComplete.Connect(this, [this] {
        if (const auto quest = DailyQuest(); quest && !quest->Immortal) StartNewDailyQuest();
    });
    RegisterComponent(timer);
    LocalNotificationsService::Register(timer.get(), NotifyType::DailyTimeout);
    if (const auto saved = std::exchange(daily_start_, std::nullopt)) return timer->Start(*saved);
    const DateTime now = DateTimeExtension::GetCurrentTime(false), one = now.Midnight() + TimeSpan::Of(kDayBegins);
    timer->Start(one > now ? one - TimeSpan::Of(kDay) : one);
}
void QuestsDataManager::StopDailyTimer() {
    if (const auto timer = DailyTimer()) {
        timer->OnComplete.Disconnect(this);
        timer->Stop();
        UnRegisterComponent(*timer);
    }
}
