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
    std::erase_if(*table, [](const CalendarDef& def) {  // it would be looked for without end
        const bool is_strange = def.AgainAfterDays < 1 || def.FirstDay < 0;
        if (is_strange) LogBook::Warning(fmt::format("No day to repeat event {} on", static_cast<int>(def.Type)));
        return is_strange;
    });
    return *std::move(table);
}

constexpr std::int64_t kHour = 3600, kDay = 24 * kHour;

// Whoever comes back late still finds what she has reached, and so does who has set her clock back.
constexpr std::int64_t kListedFor = 14 * kDay;

// Nobody begins a season on its last day. Seasons ended a day earlier once: who has said goodbye to one then would find
// it there again.
bool ComesTooLate(const EventGameSaveComponent& save, EventGameType type, int id, std::int64_t left) {
    if (EventSettings::Of(type).Group != EventGroup::Seasonal || left <= 0 || left > kDay) return false;
    const auto events = EventGamesLogicComponent::Current();
    const auto is_it = [id](const auto& event) { return event->Id == id; };
    return events ? std::ranges::none_of(events->EventGames(), is_it)
                  : !Holds(save.EventGames, id, &EventGameSaveItem::Id);
}

// Of the day on which the island was first opened, in Unix seconds. Where it lies ahead her clock was wrong then, or is
// now. It never moves, or all events would: neither for a wrong clock nor on a journey, nor as summer time begins.
std::int64_t FirstMidnight(EventGameSaveComponent& save, const BaseInformationSaveComponent& player) {
    if (save.CalendarStart == 0) {
        const auto first = ToLocal(DateTime::OfUnix(player.CreationTimestamp)).Midnight();
        const auto since = ToLocal(DateTimeExtension::GetCurrentTime()) - first;
        const TimeSpan days{since.ticks - since.ticks % TimeSpan::kDay};
        save.CalendarStart = (ToUtc(first + days) - days).Unix();  // by the summer time of today, as ever
        SomethingToSave();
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
    timer->OnComplete.Connect(this, &EventCalendar::Look);
    if (const auto purse = PurseService::Current())
        purse->OnDeal.Connect(this, [this](const Deal& deal) {
            if (deal.Product == Currency::Level) Look();
        });
    Look();
}

void EventCalendar::Look() {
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
        // Also before the first one, where her clock lay ahead on the first day.
        for (std::int64_t time = (now - kListedFor - lasts - first) / again - 1;; ++time) {
            const std::int64_t start = first + time * again, end = start + lasts;
            if (start - now > kListedFor) break;
            if (now - end > kListedFor || (time < 0 && end > midnight)) continue;  // none runs as she begins
            const std::int64_t day = def.FirstDay + time * def.AgainAfterDays;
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
