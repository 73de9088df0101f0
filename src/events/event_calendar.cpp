#include "events/event_calendar.h"
#include <fmt/format.h>
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/timer.h"
#include "economy/currency_helper.h"
#include "engine/base/holds.h"
#include "events/event_manager.h"
#include "events/event_save.h"
#include "events/event_schedule.h"
#include "profile/base_information.h"
#include "profile/saved_part.h"

namespace {
std::vector<CalendarDef> Calendar() {
    auto table = HybridConfigDataMapper("configs/eventsCalendar.data").LoadData<std::vector<CalendarDef>>();
    if (!table) {
        LogBook::Error(table.error());
        return {};
    }
    // Drop events with a repeat interval below one day: UpdateSchedule() would divide by zero or never end.
    std::erase_if(*table, [](const CalendarDef& def) {
        const bool is_strange = def.AgainAfterDays < 1 || def.FirstDay < 0;
        if (is_strange)
            LogBook::Warning(
                fmt::format("Event {} is left out: invalid first day or interval", static_cast<int>(def.Type)));
        return is_strange;
    });
    return *std::move(table);
}

constexpr std::int64_t kHour = 3600, kDay = 24 * kHour;

// The schedule lists an event from two weeks before its start until two weeks after its end, because most events are
// removed once they aren't listed any more. So players who return late can still open the event's window and collect
// their gifts, and no event is lost if the device's date was set back.
constexpr std::int64_t kListedFor = 14 * kDay;

// Returns true if a season has at most one day left and isn't running for this player: then it must not begin any more.
// In older versions seasons were a day shorter, so the player may have seen its end already.
bool ComesTooLate(const EventGameSaveComponent& save, EventGameType type, int id, std::int64_t left) {
    if (EventSettings::Of(type).Group != EventGroup::Seasonal || left <= 0 || left > kDay) return false;
    const auto events = EventGamesLogicComponent::Current();
    const auto is_it = [id](const auto& event) { return event->Id == id; };
    return events ? std::ranges::none_of(events->EventGames(), is_it)
                  : !Holds(save.EventGames, id, &EventGameSaveItem::Id);
}

// Start of the player's first day in local time, as Unix seconds. Saved at the first call and never changed, since all
// events would move with it. May be in the future: then the device's date was wrong on that day, or is wrong now.
std::int64_t FirstMidnight(EventGameSaveComponent& save, const BaseInformationSaveComponent& player) {
    if (save.CalendarStart == 0) {
        const auto first = ToLocal(DateTime::OfUnix(player.CreationTimestamp)).Midnight();
        const auto since = ToLocal(DateTimeExtension::GetCurrentTime()) - first;
        const TimeSpan days{since.ticks - since.ticks % TimeSpan::kDay};
        // Converts with today's difference to UTC, although summer time may have begun or ended since the first day.
        // Older versions, which didn't save CalendarStart, did the same, so running events keep their times.
        save.CalendarStart = (ToUtc(first + days) - days).Unix();
        MarkUnsaved();
    }
    return save.CalendarStart;
}
}  // namespace

void CalendarDef::Describe(Members& m) {
    m("Type", Type)("FirstDay", FirstDay)("Hour", Hour)("Hours", Hours);
    m("Announced", Announced)("AgainAfterDays", AgainAfterDays)("FromLevel", FromLevel);
}

void EventCalendar::OnRegisterEntity(ECSEntity&) {
    if (!EventScheduleService::Current()) EventScheduleService::SetManager(New<EventSchedule>());
    calendar_ = Calendar();
    auto* timer = Add<TimerComponent>();
    timer->Delay = 60;
    timer->OnComplete.Connect(this, &EventCalendar::UpdateSchedule);
    if (const auto purse = PurseService::Current())
        purse->OnDeal.Connect(this, [this](const Deal& deal) {
            if (deal.Product == Currency::Level) UpdateSchedule();
        });
    UpdateSchedule();
}

void EventCalendar::UpdateSchedule() {
    GetComponent<TimerComponent>()->Start();
    const auto save = Saved<EventGameSaveComponent>();
    const auto player = Saved<BaseInformationSaveComponent>();
    if (!save || !player) return;
    const std::int64_t midnight = FirstMidnight(*save, *player), now = DateTimeExtension::GetCurrentTime().Unix();
    const int level = CurrencyHelper::Balance(Currency::Level);
    GameEventServerConfigs entries;
    for (const auto& def : calendar_) {
        if (level < def.FromLevel) continue;
        const std::int64_t first = midnight + def.FirstDay * kDay + def.Hour * kHour;
        const std::int64_t lasts = def.Hours * kHour, again = def.AgainAfterDays * kDay;
        // `occurrence` counts the repetitions of the event. It may be negative: if the device's date was too late on
        // the first day, events also run before that day.
        for (std::int64_t occurrence = (now - kListedFor - lasts - first) / again - 1;; ++occurrence) {
            const std::int64_t start = first + occurrence * again, end = start + lasts;
            if (start - now > kListedFor) break;
            // Skip earlier occurrences that reach into the player's first day: new players begin without events.
            if (now - end > kListedFor || (occurrence < 0 && end > midnight)) continue;
            const std::int64_t day = def.FirstDay + occurrence * def.AgainAfterDays;
            const int type = static_cast<int>(def.Type), id = static_cast<int>(100 * day) + type;
            if (ComesTooLate(*save, def.Type, id, end - now)) continue;
            const auto begins = DateTime::OfUnix(start), ends = DateTime::OfUnix(end);
            entries.push_back({id, def.Announced, std::to_string(type), begins, ends, {}});
        }
    }
    const auto schedule = EventScheduleService::Current();
    const auto is_same = [](auto& a, auto& b) { return a.Id == b.Id && a.End == b.End; };
    if (!schedule->Entries() || !std::ranges::equal(*schedule->Entries(), entries, is_same))
        schedule->Receive(std::move(entries));
}
