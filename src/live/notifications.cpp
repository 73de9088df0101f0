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
constexpr auto kGlobal = "G", kOnDevice = "LocalNotifications_onDevice";

// When its timer will be over, by the device's clock.
DateTime End(const Notifier& one) {
    return DeviceClock::Now() + DateTimeExtension::GetTimeLeft(one.Timer->GetCompleteTime(), one.Timer->IsUtc());
}

// ---- when there is something to tell
DateTime AtOnce(DateTime end, int) { return end; }
DateTime DaysLater(DateTime end, int days) { return end + TimeSpan{days * TimeSpan::kDay}; }
DateTime OfTheDay(DateTime end, int seconds) { return end.Midnight() + TimeSpan::Of(seconds); }
DateTime BeforeItIsGone(DateTime end, int seconds) { return OfTheDay(end, seconds) - TimeSpan::Of(15 * 60); }
DateTime ThreeHoursEarlier(DateTime end, int) { return end - TimeSpan::Of(3 * 3600); }
DateTime EnergyFull(DateTime end, int) {
    const auto energy = BoardPart<EnergyComponent>();  // of the kind that is played with, as the timer is
    if (!energy) return end;
    const double missing =
        double(CurrencyHelper::Balance(energy->LimitName())) - CurrencyHelper::Balance(energy->Name());
    return end + TimeSpan::Of(energy->RefillDelay() * (missing - 1));
}

struct Kind;
// ---- and whether it is worth it
using Choose = void (*)(Notifiers& all, const Kind& kind);
struct Kind {
    NotifyType type;
    const char* text;  // of its keys: "notifications.TEXT.title" and ".message"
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
// While the energy is there, only if she has not taken it.
void NotTaken(Notifiers& all, const Kind& kind) {
    const auto market = BoardPart<MarketLogicComponent>();
    const auto constants = GameData<ConstantsDataManager>();
    const auto window = TimeSpan::Of(constants ? constants->DelayToClaimFreeEnergy : 0);
    std::erase_if(all, [&](auto& one) {
        const auto now = DeviceClock::Now(), gone = kind.correct(End(one), one.Delay);
        if (now > gone - window && now < gone) return !market || !market->IsFreeEnergyThere();
        return gone <= now;
    });
}
// Nearly the whole list of the day is done, and she hears of it before the next one takes its place.
void FewTasksLeft(Notifiers& all, const Kind& kind) {
    constexpr int kFew = 2;  // the last line counts the others, and is done with them
    const auto quests = GameData<QuestsDataManager>();
    const auto daily = quests ? quests->DailyQuest() : nullptr;
    const auto is_open = [](auto& task) { return !IsCompletedOrClaimed(task->State); };
    const auto left = daily ? std::ranges::count_if(daily->ActiveTasks(), is_open) : 0;
    if (left < 1 || left > kFew) return all.clear();
    std::erase_if(all, [&](auto& one) {
        return LocalNotificationsManager::CorrectTime(kind.correct(End(one), one.Delay)) >= ToUtc(End(one));
    });
}

const Kind kKinds[]{
    {NotifyType::MonumentRefreshComplete, "restore.monument.complete", false, AtOnce, Earliest},
    {NotifyType::MarketRefreshComplete, "restore.market.complete", true, AtOnce, OpenMarket},
    {NotifyType::EnergyRefreshComplete, "restore.energy.complete", false, EnergyFull},
    {NotifyType::FreeEnergyRefreshComplete, "restore.free.energy.complete", true, OfTheDay, StillToCome},
    {NotifyType::MonumentBuildComplete, "build.monument.complete"},
    {NotifyType::BuildPieceComplete, "build.piece.complete"},
    {NotifyType::BuildMineComplete, "build.mine.complete"},
    {NotifyType::RemoveObstacleComplete, "remove.obstacle.complete", false, AtOnce, LongWork},
    {NotifyType::DailyTimeout, "timeout.daily.objectives", false, ThreeHoursEarlier, FewTasksLeft},
    {NotifyType::FreeEnergyTimeout, "timeout.free.energy", true, BeforeItIsGone, NotTaken},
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

// By then its event is over, and the island has gone.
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
    while (!running.empty()) {  // type by type, in the order of each one's first
        const auto same = [type = running.front().Type, delay = running.front().Delay](const Notifier& one) {
            return one.Type == type && one.Delay == delay;
        };
        Notifiers all;
        std::ranges::copy_if(running, std::back_inserter(all), same);
        std::erase_if(running, same);
        const int id = static_cast<int>(all.front().Type);
        const auto* kind = KindOf(id);
        if (!kind) {
            LogBook::Error("kKinds has no words for notification " + std::to_string(id));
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
    SomethingToSave();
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
        } catch (const NativeError&) {}  // the device refuses this one
    Preferences::Set(kOnDevice, ids);
    Preferences::Flush();  // the game may not be asked again before it ends
}
void LocalNotificationsManager::CancelNotifications() {
    const auto ids = Preferences::Text(kOnDevice, "");
    Preferences::Delete(kOnDevice);
    for (const auto one : Split(ids, ' ', Empty::Drop)) try {
            if (const auto id = ReadLong(one)) KVOSDK::kvoLocalNotificationManager::cancelNotification(*id);
        } catch (const NativeError&) {}  // the next one with its number replaces it: they begin at 0 each time
}

namespace {
constexpr double kApart = 5;  // seconds
}
void LocalNotificationsManager::DebugSchedule() {
    const auto save = Saved<LocalNotificationsSaveComponent>();
    if (!save) return;
    auto list = save->Items;
    Refresh(list, Running());
    auto time = DeviceClock::UtcNow();
    for (auto& one : list) one.NotifyTime = time = time + TimeSpan::Of(kApart);
    ScheduleOnDevice(list);
}
void LocalNotificationsManager::DebugScheduleAll() {
    std::vector<Notification> list;
    auto time = DeviceClock::UtcNow() + TimeSpan::Of(60);
    for (const auto& kind : kKinds) {
        list.push_back({static_cast<int>(kind.type), 0, time, kGlobal});
        time = time + TimeSpan::Of(kApart);
    }
    ScheduleOnDevice(list);
}

void NotificationServiceInitComponent::Execute() {
    LocalNotificationsService::SetManager(New<LocalNotificationsManager>());
    Complete();
}
