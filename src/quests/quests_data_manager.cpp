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
constexpr int kDay = 86400, kDayBegins = 3600;  // In seconds. The day begins at 1:00.

void AddOnce(std::vector<std::string>& ids, const std::string& id) {
    if (!Holds(ids, id)) ids.push_back(id);
}
bool WaitsForLevel(const QuestEntity& quest) {
    const auto* task = dynamic_cast<const TaskClearFogEntity*>(quest.FirstTask().Get());
    const auto fogs = GameData<FogsDataManager>();
    const auto at = task && fogs ? fogs->GetFogPositionByUid(task->FogId()) : std::nullopt;
    return at && !fogs->IsLevelReached(*fogs->GetDef(*at));
}
// True if the quests of `starter` will be offered soon. An errand that is drawn now may still be active by then. The
// starter must wait for one of these:
// - a player level at most two above the current one
// - a fog whose level is at most `fog_levels` above the current one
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

// ---- loading and saving

void QuestsDataManager::Reload() {
    StopDailyTimer();
    OnActiveQuestsListChanged.Clear();
    starters_.clear(), active_.clear(), pending_.clear(), pending_starters_.clear(), finished_.clear();
    loaded_ = quests_.Read(*Hub(), "quests") && tasks_.Read(*Hub(), "questTasks");
    if (!loaded_) return;  // The island has no quests, or its tables are invalid.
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
            LogBook::Warning("A quest in the save is unknown or invalid, and left out: " +
                             (saved.Data.empty() ? "" : PackedId(saved.Data[0])));
    if (DailyQuest()) saved_daily_start_ = save.DailyTimerStart;
    for (const auto& quest : std::vector(active_)) quest->ForceCheckActiveTasks();
}

void QuestsDataManager::Save(QuestSaveComponent& save) const {
    const auto pack = [](const auto& quests) {
        std::vector<QuestSaveData> packed;
        for (const auto& quest : quests) packed.push_back({quest->Serialize()});
        return packed;
    };
    // If the tables don't contain a saved quest at present, keep it in the save.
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

// ---- getters

Handle<QuestEntity> QuestsDataManager::GetActiveQuestById(std::string_view id) const {
    const auto found = WithId(active_, id);
    return found == active_.end() ? nullptr : *found;
}
std::vector<Handle<QuestEntity>> QuestsDataManager::UnrewardedQuests() const {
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

// ---- offering quests

void QuestsDataManager::ConnectToBoard() {
    connected_ = true;
    const auto board = FirstBoard();
    board->BoardLogic()->PieceFlyer()->OnReachedForQuests.Connect(
        this, [board](Piece& piece) { board->Events().Raise(PieceReached{piece.PieceType()}); });
    // Quest starters may be waiting for these events.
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
        if (!UnrewardedQuests().empty()) return;  // If a completed quest waits for its reward, offer new quests later.
        OpenDailyTasks();
        if (const auto next = CheckConditions(); !next.QuestIds.empty()) QuestDialogs::Offer(next);
    };
    constexpr auto kOffer = "StartNewQuestsIfAny";
    const auto queue = QueueService::Current();
    const double pause = PauseAfterWindows();
    // Keep the queued offer if a new one wouldn't come sooner.
    if (queue && queue->IsActionScheduled(kOffer) && pause >= queued_pause_) return;
    queued_pause_ = pause;
    LookedAt::Queue(kOffer, {this, offer}, pause);
}
double QuestsDataManager::PauseAfterWindows() const {
    const auto is_open = [](auto& quest) {
        const bool is_daily = dynamic_cast<const DailyQuestEntity*>(quest.get());
        return !is_daily && !IsCompletedOrClaimed(quest->State) && !WaitsForLevel(*quest);
    };
    return std::ranges::any_of(active_, is_open) ? LookedAt::kWindowPause : 0;
}

bool QuestsDataManager::CanOffer(const QuestStarterEntity& starter) const {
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
        if (starter->Mode == QuestStarterMode::Once && CanOffer(*starter))
            for (const auto& id : starter->QuestToStartIds) {
                if (starter->AllowSilentComplete && CheckSilentComplete(id)) {
                    finished_.push_back(id);
                    silent = true;
                } else {
                    add(*starter, id);
                }
            }
    if (silent) {
        MarkUnsaved();
        OnSilentComplete();
        return CheckConditions();  // Check again: other starters may have waited for these quests.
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

    // An errand must not have the same kind of task as the story.
    // `needed_kinds`: the story needs these kinds now or soon.
    // `later_kinds`: the story needs these kinds only after the next fogs.
    std::vector<std::string> needed_kinds, later_kinds;
    for (const auto& quest : active_)
        if (const auto task = quest->FirstTask(); task && !dynamic_cast<DailyQuestEntity*>(quest.get()))
            needed_kinds.push_back(task->Kind());
    for (const auto& id : offered) needed_kinds.push_back(GetRecurringQuestTypeStrById(id));
    for (const auto& starter : starters_)
        if (starter->Mode == QuestStarterMode::Once && ComesSoon(*starter, 2))
            for (const auto& id : starter->QuestToStartIds)
                (ComesSoon(*starter, 0) ? needed_kinds : later_kinds).push_back(GetRecurringQuestTypeStrById(id));

    const auto kind_of = [this](auto* errand) { return GetRecurringQuestTypeStrById(errand->QuestToStartIds[0]); };
    std::erase_if(errands, [&](auto* errand) {
        const auto kind = kind_of(errand);
        return kind.empty() || kind == last_errand_kind_ || Holds(needed_kinds, kind) || !CanOffer(*errand);
    });
    if (errands.empty()) return errands;
    const auto is_later = [&](auto* errand) { return Holds(later_kinds, kind_of(errand)); };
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

// ---- starting and finishing quests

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
    // Connect only after a saved quest was loaded: loading it isn't a change.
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
    MarkUnsaved();
    return quest;
}

void QuestsDataManager::OnChanged(QuestEntity& quest, TaskEntity* task) {
    MarkUnsaved();
    OnQuestStateChanged(quest, task);
    if (dynamic_cast<TaskCompleteDailyTaskEntity*>(task) && task->State == QuestState::Claimed)
        ++DailyQuestCompletedCount;
    if (quest.State == QuestState::Completed) QueueHandIn(quest);
}
void QuestsDataManager::QueueHandIn(QuestEntity& quest) {
    // The daily quest isn't handed in: the player claims the rewards of its tasks one by one.
    if (!connected_ || dynamic_cast<DailyQuestEntity*>(&quest)) return;
    const auto hand_in = [&quest] {
        if (quest.State == QuestState::Completed) QuestDialogs::HandIn(quest);
    };
    constexpr double kCheckmark = 0.9;  // In seconds. Meanwhile the quest list shows a check mark.
    LookedAt::Queue("ShowQuestCompletedWindow_" + quest.Id, {&quest, hand_in}, PauseAfterWindows(), kCheckmark);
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
        last_errand_kind_ = quest->FirstTask() ? quest->FirstTask()->Kind() : "";
    } else if (!dynamic_cast<TaskSeasonalPieceEntity*>(quest->FirstTask().Get())) {
        // Quests of a season aren't listed as finished, because they come again.
        finished_.push_back(quest->Id);
    }
    quest->DisconnectFromBoard();
    quest->OnChanged.Disconnect(this);
    OnActiveQuestsListChanged();
    MarkUnsaved();
    if (!daily) StartNewQuestsIfAny();
}

void QuestsDataManager::ForgetQuest(std::string_view id) {
    if (std::erase(finished_, id) == 0) return;
    OnActiveQuestsListChanged();
    MarkUnsaved();
}

// ---- daily tasks

// Starts the daily tasks once the quest `from` is active or finished. Usually the lesson about daily tasks does that;
// this is for players who never had that lesson.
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

std::size_t QuestsDataManager::TodaysRewardIndex() const {
    const auto all_clear = DailyQuest() ? DailyQuest()->GetAllClearTask() : nullptr;
    const auto gifts = all_clear ? RewardsOf(*all_clear).size() : 0;
    return gifts == 0 ? 0 : static_cast<std::size_t>(DailyQuestRewardIndex) % gifts;
}
std::shared_ptr<EarnedRewards> QuestsDataManager::ClaimDailyTasks(const std::vector<Handle<TaskEntity>>& tasks) const {
    std::vector<CurrencyPair> rewards;
    for (const auto& task : tasks) {
        if (task->State != QuestState::Completed) continue;
        const auto pays = RewardsOf(*task);
        if (!dynamic_cast<TaskCompleteDailyTaskEntity*>(task.Get()))
            std::ranges::copy(pays, std::back_inserter(rewards));
        else if (!pays.empty()) rewards.push_back(pays[TodaysRewardIndex()]);
        task->SetClaimedState();
    }
    auto earned = CurrencyHelper::Grant(rewards);
    // Only currencies are reported, not pieces.
    std::erase_if(rewards, [](auto& reward) { return !Currency::GetCurrencyDef(reward.Currency); });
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
    if (const auto saved = std::exchange(saved_daily_start_, std::nullopt)) return timer->Start(*saved);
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
