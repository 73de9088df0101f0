#include "events/event_calendar.h"
#include <fmt/format.h>
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/timer.h"
#include "economy/currency_helper.h"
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

// Whoever comes back late still finds what she has reached, and so does who has set her clock back.
constexpr int kListedForDays = 14;

TimeSpan Hours(std::int64_t hours) { return TimeSpan::Of(3600.0 * static_cast<double>(hours)); }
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
    const auto player = Saved<BaseInformationSaveComponent>();
    if (!player) return;
    const auto now = DateTimeExtension::GetCurrentTime();
    // Where it lies ahead her clock was wrong then, or is now. It never moves, or all events would: they come before
    // it, too, if they are over by then.
    const auto first_midnight = ToLocal(DateTime::OfUnix(player->CreationTimestamp)).Midnight();
    const auto today = (ToLocal(now) - first_midnight).Days();
    const int level = CurrencyHelper::Balance(Currency::Level);
    GameEventServerConfigs entries;
    for (const auto& def : calendar_) {
        if (level < def.FromLevel) continue;
        std::int64_t day = def.FirstDay;
        while (day + def.Hours / 24 >= today - kListedForDays) day -= def.AgainAfterDays;
        for (;; day += def.AgainAfterDays) {
            const auto start = ToUtc(first_midnight + Hours(24 * day + def.Hour)), end = start + Hours(def.Hours);
            if (start - now > Hours(24 * kListedForDays)) break;
            if (now - end > Hours(24 * kListedForDays)) continue;
            if (day < def.FirstDay && end > ToUtc(first_midnight)) continue;  // none runs as she begins
            const int type = static_cast<int>(def.Type);
            entries.push_back(
                {static_cast<int>(100 * day) + type, def.Announced, std::to_string(type), start, end, {}});
        }
    }
    const auto schedule = EventScheduleService::Current();
    const auto is_same = [](auto& a, auto& b) { return a.Id == b.Id && a.End == b.End; };
    if (!schedule->Entries() || !std::ranges::equal(*schedule->Entries(), entries, is_same))
        schedule->Receive(std::move(entries));
}
