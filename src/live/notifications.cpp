#include "live/notifications.h"
#include "board/first_board.h"
#include "bridge/facades.h"
#include "core/localization.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "economy/energy.h"
#include "engine/system/plain_text.h"
#include "engine/system/preferences.h"
#include "events/event_manager.h"
#include "live/start_steps.h"
#include "quests/quests_data_manager.h"
#include "trade/market_logic.h"
#include "tutorial/progress.h"

namespace {
using Notifier = LocalNotifications::Notifier;
using Notifiers = std::vector<Notifier>;
const InRecords<LocalNotificationsSaveComponent> registered("LocalNotificationsSaveComponent");
constexpr auto kGlobal = "G", kScheduledIds = "LocalNotifications_onDevice";

// When the notifier's timer will end, in the device's local time.
DateTime End(const Notifier& one) {
    return DeviceClock::Now() + DateTimeExtension::GetTimeLeft(one.Timer->GetCompleteTime(), one.Timer->IsUtc());
}

// Functions for Kind::correct. Each returns the time of the notification. `end`: when the timer ends. The second
// parameter is Notifier::Delay.
DateTime AtOnce(DateTime end, int) { return end; }
DateTime DaysLater(DateTime end, int days) { return end + TimeSpan{days * TimeSpan::kDay}; }
DateTime AfterMidnight(DateTime end, int seconds) { return end.Midnight() + TimeSpan::Of(seconds); }
DateTime BeforeFreeEnergyEnds(DateTime end, int seconds) { return AfterMidnight(end, seconds) - TimeSpan::Of(15 * 60); }
DateTime ThreeHoursEarlier(DateTime end, int) { return end - TimeSpan::Of(3 * 3600); }
DateTime EnergyFull(DateTime end, int) {
    // `end`: when the player gets the next point of energy. The board has only one EnergyComponent, which owns the
    // timer.
    const auto energy = BoardPart<EnergyComponent>();
    if (!energy) return end;
    const double missing =
        double(CurrencyHelper::Balance(energy->LimitName())) - CurrencyHelper::Balance(energy->Name());
    return end + TimeSpan::Of(energy->RefillDelay() * (missing - 1));
}

struct Kind;
// Function for Kind::choose. Removes the notifiers that need no notification. `all`: the notifiers of one type and
// delay.
using Choose = void (*)(Notifiers& all, const Kind& kind);
struct Kind {
    NotifyType type;
    const char* text;  // Part of the text keys: "notifications.TEXT.title" and ".message".
    bool global = false;
    DateTime (*correct)(DateTime end, int delay) = AtOnce;
    Choose choose = nullptr;
};

void Earliest(Notifiers& all, const Kind&) {
    const auto first = std::ranges::min_element(all, {}, [](auto& one) { return one.Timer->GetCompleteTime(); });
    if (first != all.end()) all = {Notifier(*first)};
}
void OpenMarket(Notifiers& all, const Kind&) {
    if (!TutorialProgressService::IsCompeted(Lesson::Market)) all.clear();
}
void LongWork(Notifiers& all, const Kind&) {
    std::erase_if(
        all, [](auto& one) { return one.Timer->GetCompleteTime() - one.Timer->GetStartTime() <= TimeSpan::Of(2); });
}
void StillToCome(Notifiers& all, const Kind& kind) {
    std::erase_if(all, [&](auto& one) { return kind.correct(End(one), one.Delay) <= DeviceClock::Now(); });
}
// If the free energy is available now, reminds only players who haven't taken it yet.
void NotTaken(Notifiers& all, const Kind& kind) {
    const auto market = BoardPart<MarketLogicComponent>();
    const auto constants = GameData<ConstantsDataManager>();
    const auto window = TimeSpan::Of(constants ? constants->DelayToClaimFreeEnergy : 0);
    std::erase_if(all, [&](auto& one) {
        const auto now = DeviceClock::Now(), notify_time = kind.correct(End(one), one.Delay);
        if (now > notify_time - window && now < notify_time) return !market || !market->IsFreeEnergyThere();
        return notify_time <= now;
    });
}
// Reminds the player of the last daily tasks, but only if the notification comes before new tasks replace them.
void FewTasksLeft(Notifiers& all, const Kind& kind) {
    // Maximum number of open tasks. One of them may be the last task, which is done as soon as all others are.
    constexpr int kMaxLeft = 2;
    const auto quests = GameData<QuestsDataManager>();
    const auto daily = quests ? quests->DailyQuest() : nullptr;
    const auto is_open = [](auto& task) { return !IsCompletedOrClaimed(task->State); };
    const auto left = daily ? std::ranges::count_if(daily->ActiveTasks(), is_open) : 0;
    if (left < 1 || left > kMaxLeft) return all.clear();
    std::erase_if(all, [&](auto& one) {
        return LocalNotificationsManager::CorrectTime(kind.correct(End(one), one.Delay)) >= ToUtc(End(one));
    });
}

const Kind kKinds[]{
    {NotifyType::MonumentRefreshComplete, "restore.monument.complete", false, AtOnce, Earliest},
    {NotifyType::MarketRefreshComplete, "restore.market.complete", true, AtOnce, OpenMarket},
    {NotifyType::EnergyRefreshComplete, "restore.energy.complete", false, EnergyFull},
    {NotifyType::FreeEnergyRefreshComplete, "restore.free.energy.complete", true, AfterMidnight, StillToCome},
    {NotifyType::MonumentBuildComplete, "build.monument.complete"},
    {NotifyType::BuildPieceComplete, "build.piece.complete"},
    {NotifyType::BuildMineComplete, "build.mine.complete"},
    {NotifyType::RemoveObstacleComplete, "remove.obstacle.complete", false, AtOnce, LongWork},
    {NotifyType::DailyTimeout, "timeout.daily.objectives", false, ThreeHoursEarlier, FewTasksLeft},
    {NotifyType::FreeEnergyTimeout, "timeout.free.energy", true, BeforeFreeEnergyEnds, NotTaken},
    {NotifyType::UnicornPieceBuildComplete, "event.build.unicorn.complete"},
    {NotifyType::EventEnergyRefreshComplete, "event.restore.energy.complete", false, EnergyFull},
    {NotifyType::FluffyPieceBuildComplete, "event.build.fluffy.complete"},
    {NotifyType::PhoenixPieceBuildComplete, "event.build.phoenix.complete"},
    {NotifyType::OrderComplete, "order.complete", false, AtOnce, Earliest},
    {NotifyType::ComeBackToGameAfter, "come.back", true, DaysLater}};

const Kind* KindOf(int id) {
    const auto at = std::ranges::find(kKinds, static_cast<NotifyType>(id), &Kind::type);
    return at == std::end(kKinds) ? nullptr : at;
}

// True if the notification is for an event's island that will be gone at NotifyTime.
bool IsTooLate(const Notification& one) {
    const auto events = EventGamesLogicComponent::Current();
    const int island = ReadInt(one.Scope).value_or(0);
    return events && island > 0 && std::ranges::none_of(events->EventGames(), [&](auto& event) {
               return GameFieldNames::GetFieldNameIndex(event->Settings.FieldName) == island &&
                      one.NotifyTime < event->EndTime;
           });
}

std::string CurrentScope() {
    const auto profiles = ProfileService::Current();
    const auto profile = profiles ? profiles->CurrentProfile() : nullptr;
    return std::to_string(GameFieldNames::GetFieldNameIndex(profile ? profile->PlayedFieldName() : ""));
}
}  // namespace

std::string Notification::Serialize() const {
    return std::to_string(Id) + ";" + std::to_string(ChildId) + ";" + std::to_string(NotifyTime.Unix()) + ";" + Scope;
}
bool Notification::Deserialize(std::string_view text) {
    const auto parts = Split(text, ';', Empty::Drop);
    if (parts.size() < 4) return false;
    const auto id = ReadInt(parts[0]), child = ReadInt(parts[1]);
    const auto time = ReadLong(parts[2]);
    if (!id || !child || !time) return false;
    *this = {*id, *child, DateTime::OfUnix(*time), std::string(parts[3])};
    return true;
}

LocalNotificationsManager::LocalNotificationsManager() {
    for (const int days : {1, 3, 7, 14, 21, 28}) RegisterNotifier({Now(), NotifyType::ComeBackToGameAfter, days});
}

DateTime LocalNotificationsManager::CorrectTime(DateTime local) {
    local = std::max(local, DeviceClock::Now() + TimeSpan::Of(120));
    return ToUtc(std::max(local, local.Midnight() + TimeSpan::Of(8 * 3600)));
}

void LocalNotificationsManager::Refresh(std::vector<Notification>& list, Notifiers running) {
    const std::string here = CurrentScope();
    std::erase_if(list, [&](const Notification& one) {
        return one.Scope == kGlobal || one.Scope == here || one.NotifyTime <= DeviceClock::UtcNow();
    });
    while (!running.empty()) {  // Each round handles all notifiers of one type and delay.
        const auto same = [type = running.front().Type, delay = running.front().Delay](const Notifier& one) {
            return one.Type == type && one.Delay == delay;
        };
        Notifiers all;
        std::ranges::copy_if(running, std::back_inserter(all), same);
        std::erase_if(running, same);
        const int id = static_cast<int>(all.front().Type);
        const auto* kind = KindOf(id);
        if (!kind) {
            LogBook::Error("Add notification " + std::to_string(id) + " to kKinds: it has no text");
            continue;
        }
        if (kind->choose) kind->choose(all, *kind);
        for (const auto& one : all)
            list.push_back(
                {id, one.Delay, CorrectTime(kind->correct(End(one), one.Delay)), kind->global ? kGlobal : here});
    }
    std::erase_if(list, IsTooLate);
}

void LocalNotificationsManager::ScheduleNotifications() {
    const auto save = Saved<LocalNotificationsSaveComponent>();
    if (!save) return;
    Refresh(save->Items, Running());
    MarkUnsaved();
    ScheduleOnDevice(save->Items);
}
void LocalNotificationsManager::ScheduleOnDevice(const std::vector<Notification>& list) {
    CancelNotifications();
    std::int64_t number = 0;
    std::string ids;
    for (const auto& one : list) try {
            const auto* kind = KindOf(one.Id);
            if (!kind) continue;
            const std::string key = std::string("notifications.") + kind->text;
            ids += std::to_string(KVOSDK::kvoLocalNotificationManager::scheduleNotification(
                       LocalizationService::Get(key + ".title", key + ".title"),
                       LocalizationService::Get(key + ".message", key + ".message"), 0, number++,
                       one.NotifyTime.Unix() * 1000, true)) +
                   ' ';
        } catch (const NativeError&) {}  // Skip notifications that the device refuses.
    Preferences::Set(kScheduledIds, ids);
    Preferences::Flush();  // Write to disk now: the game may end in the background without notice.
}
void LocalNotificationsManager::CancelNotifications() {
    const auto ids = Preferences::Text(kScheduledIds, "");
    Preferences::Delete(kScheduledIds);
    // If canceling fails, a new notification with the same number replaces this one later: ScheduleOnDevice() always
    // counts from 0.
    for (const auto one : Split(ids, ' ', Empty::Drop)) try {
            if (const auto id = ReadLong(one)) KVOSDK::kvoLocalNotificationManager::cancelNotification(*id);
        } catch (const NativeError&) {}
}

namespace {
constexpr double kDebugInterval = 5;  // In seconds.
}
void LocalNotificationsManager::DebugSchedule() {
    const auto save = Saved<LocalNotificationsSaveComponent>();
    if (!save) return;
    auto list = save->Items;
    Refresh(list, Running());
    auto time = DeviceClock::UtcNow();
    for (auto& one : list) one.NotifyTime = time = time + TimeSpan::Of(kDebugInterval);
    ScheduleOnDevice(list);
}
void LocalNotificationsManager::DebugScheduleAll() {
    std::vector<Notification> list;
    auto time = DeviceClock::UtcNow() + TimeSpan::Of(60);
    for (const auto& kind : kKinds) {
        list.push_back({static_cast<int>(kind.type), 0, time, kGlobal});
        time = time + TimeSpan::Of(kDebugInterval);
    }
    ScheduleOnDevice(list);
}

void NotificationServiceInitComponent::Execute() {
    LocalNotificationsService::SetManager(New<LocalNotificationsManager>());
    Complete();
}
