#include "events/event_calendar.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/event_games.h"
#include "core/timer.h"
#include "economy/currency_helper.h"
#include "events/event_schedule.h"
#include "profile/base_information.h"
#include "profile/saved_part.h"

namespace {
struct CalendarDef {
    EventGameType Type = {};
    int FirstDay = 0, Hour = 0, Hours = 0;  // by the player's own clock
    int Announced = 0;                      // hours
    int AgainAfterDays = 0, FromLevel = 0;
    void Describe(Members& m) {
        m("Type", Type)("FirstDay", FirstDay)("Hour", Hour)("Hours", Hours);
        m("Announced", Announced)("AgainAfterDays", AgainAfterDays)("FromLevel", FromLevel);
    }
};
const std::vector<CalendarDef>& Calendar() {
    static const auto calendar = [] {
        auto table = HybridConfigDataMapper("configs/eventsCalendar.data").LoadData<std::vector<CalendarDef>>();
        if (!table) LogBook::Error(table.error());
        return table ? *std::move(table) : std::vector<CalendarDef>();
    }();
    return calendar;
}

// Whoever comes back late still finds what she has reached, and so does who has set her clock back.
constexpr int kListedForDays = 14;

TimeSpan Hours(int hours) { return TimeSpan::Of(3600.0 * hours); }
}  // namespace

void EventCalendar::OnRegisterEntity(ECSEntity&) {
    if (!EventScheduleService::Current()) EventScheduleService::SetManager(New<EventSchedule>());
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
    const auto first_midnight = ToLocal(DateTime::OfUnix(player->CreationTimestamp)).Midnight();
    const auto now = DateTimeExtension::GetCurrentTime();
    const int level = CurrencyHelper::Balance(Currency::Level);
    GameEventServerConfigs entries;
    for (const auto& def : Calendar()) {
        if (level < def.FromLevel) continue;
        for (int day = def.FirstDay;; day += def.AgainAfterDays) {
            const auto start = ToUtc(first_midnight + Hours(24 * day + def.Hour)), end = start + Hours(def.Hours);
            if (start - now > Hours(24 * kListedForDays)) break;
            if (now - end > Hours(24 * kListedForDays)) continue;
            const int type = static_cast<int>(def.Type);
            entries.push_back({100 * day + type, def.Announced, std::to_string(type), start, end, {}});
        }
    }
    const auto schedule = EventScheduleService::Current();
    const auto is_same = [](auto& a, auto& b) { return a.Id == b.Id && a.End == b.End; };
    if (!schedule->Entries() || !std::ranges::equal(*schedule->Entries(), entries, is_same))
        schedule->Receive(std::move(entries));
}
