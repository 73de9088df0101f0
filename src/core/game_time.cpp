#include "core/game_time.h"
#include <algorithm>
#include <limits>
#include "core/data_mapper.h"
#include "core/localization.h"
#include "core/secured_time.h"
#include "engine/system/plain_text.h"

namespace {

// Spacing of digits and units in timer texts, for one language. A width of 1 means 0.218 em; 0 means the default.
struct TimerFontDef {
    std::string Language;
    float Mspace = 0;
    float SpaceBeforeD = 0, SpaceAfterD = 0, SpaceBeforeH = 0, SpaceAfterH = 0;
    float SpaceBeforeM = 0, SpaceAfterM = 0, SpaceBeforeS = 0, SpaceAfterS = 0;
    void Describe(Members& m) {
        m("Language", Language)("Mspace", Mspace);
        m("SpaceBeforeD", SpaceBeforeD)("SpaceAfterD", SpaceAfterD)("SpaceBeforeH", SpaceBeforeH);
        m("SpaceAfterH", SpaceAfterH)("SpaceBeforeM", SpaceBeforeM)("SpaceAfterM", SpaceAfterM);
        m("SpaceBeforeS", SpaceBeforeS)("SpaceAfterS", SpaceAfterS);
    }
};

struct Unit {  // Text tags before and after a number with its unit.
    std::string before, after;
};
struct Spacing {
    std::string digits_on, digits_off = "</mspace>";
    Unit d, h, m, s;

    explicit Spacing(const TimerFontDef& def = {}) {
        const auto tag = [](const char* name, float width) {
            const float em = width > 0 ? width * 0.2178899f : 0.58830273f;
            return "<" + std::string(name) + "=" + FloatText(em) + "em>";
        };
        digits_on = tag("mspace", def.Mspace);
        d = {tag("space", def.SpaceBeforeD), tag("space", def.SpaceAfterD)};
        h = {tag("space", def.SpaceBeforeH), tag("space", def.SpaceAfterH)};
        m = {tag("space", def.SpaceBeforeM), tag("space", def.SpaceAfterM)};
        s = {tag("space", def.SpaceBeforeS), tag("space", def.SpaceAfterS)};
    }
};

struct Language {
    std::vector<TimerFontDef> defs;
    Spacing usual, current;
    std::string day, hour, minute, second;  // Localized short names, such as "h".
};
Language language;

std::int32_t WholeInt(double seconds) {
    constexpr double low = std::numeric_limits<std::int32_t>::min(), high = std::numeric_limits<std::int32_t>::max();
    return static_cast<std::int32_t>(std::clamp(seconds, low, high));
}

}  // namespace

DateTime DateTimeExtension::GetCurrentTime(bool utc) {
    const auto clock = SecuredTimeService::Current();
    const DateTime now = clock ? clock->UtcNow() : DeviceClock::UtcNow();
    return utc ? now : ToLocal(now);
}
TimeSpan DateTimeExtension::GetTime(DateTime since, bool utc) { return GetCurrentTime(utc) - since; }
TimeSpan DateTimeExtension::GetTimeLeft(DateTime until, bool utc) { return until - GetCurrentTime(utc); }

std::int64_t DateTimeExtension::ConvertToUnixTime(DateTime date) { return (date - DateTime::OfUnix(0)).WholeSeconds(); }
std::int64_t DateTimeExtension::ConvertToUnixTimeMilliseconds(DateTime date) {
    return (date - DateTime::OfUnix(0)).Millis();
}

DateTime DateTimeExtension::SavedStart(std::int64_t seconds, bool utc) {
    return std::min(UnixTimeToDateTime(seconds), GetCurrentTime(utc));
}

DateTimeExtension::Steps DateTimeExtension::CountOfStepsPassedWhenAppWasInBackground(DateTime then, int delay,
                                                                                     bool utc) {
    const int passed = WholeInt(GetTime(then, utc).Seconds());
    return {passed / delay, GetCurrentTime(utc) - TimeSpan::Of(passed % delay)};
}
DateTimeExtension::Steps DateTimeExtension::CountOfStepsPassedWhenAppWasInBackground(std::int64_t then, int delay,
                                                                                     bool utc) {
    if (then == 0) return {0, GetCurrentTime(utc)};
    return CountOfStepsPassedWhenAppWasInBackground(UnixTimeToDateTime(then), delay, true);
}

std::string DateTimeExtension::TimeFormat(TimeSpan time, const Look& look) {
    const Spacing& spacing = look.default_spacing ? language.usual : language.current;
    const TimeSpan t = time + TimeSpan::OfMillis(500);
    std::string text;
    const auto write = [&](std::int64_t value, int digits, std::string_view label, std::string_view before,
                           std::string_view after) {
        std::string number = std::to_string(value);
        if (static_cast<int>(number.size()) < digits) number.insert(0, digits - number.size(), '0');
        if (look.colon) text += (text.empty() ? "" : ":") + number;
        else
            text.append(before)
                .append(spacing.digits_on)
                .append(number)
                .append(spacing.digits_off)
                .append(label)
                .append(after);
    };
    const auto& [d, h, m, s] = std::tie(spacing.d, spacing.h, spacing.m, spacing.s);
    const std::int64_t days = t.Days(), hours = t.ticks / (3600 * TimeSpan::kSecond);
    if (look.days && days > 0) {
        write(days, 1, language.day, "", d.after);
        write(t.Hour(), 2, language.hour, h.before, h.after);
        if (!look.two_numbers) write(t.Minute(), 2, language.minute, m.before, "");
    } else if (hours >= 1) {
        write(hours, 1, language.hour, "", h.after);
        write(t.Minute(), 2, language.minute, m.before, look.seconds ? m.after : "");
        if (look.seconds && !look.two_numbers) write(t.Second(), 2, language.second, s.before, "");
    } else {
        const bool past = t.WholeSeconds() <= 0;
        write(past ? 0 : t.Minute(), 2, language.minute, "", look.seconds || past ? m.after : "");
        if (look.seconds) write(past ? 0 : t.Second(), 2, language.second, s.before, "");
    }
    const std::string usual = look.colon ? "{0}" + spacing.digits_on + "{1}" + spacing.digits_off : "{0}{1}";
    return Format(look.format.empty() ? usual : look.format, look.icon ? "<sprite name=Timer>" : "", text);
}
std::string DateTimeExtension::GetDelayText(int seconds, const Look& look) {
    return TimeFormat(TimeSpan::Of(seconds), look);
}
std::string DateTimeExtension::GetTimeLeftText(DateTime until, bool utc, const Look& look) {
    return TimeFormat(GetTimeLeft(until, utc), look);
}

void DateTimeExtension::InitLocalization() {
    if (language.defs.empty()) {
        auto defs = ResourceConfigDataMapper("qv/timer.fonts.settings.data").LoadData<std::vector<TimerFontDef>>();
        if (defs) language.defs = *std::move(defs);
        else LogBook::Error(defs.error());
    }
    const auto spacing_of = [](std::string_view name, const Spacing& otherwise) {
        for (auto& def : language.defs)
            if (def.Language == name) return Spacing(def);
        return otherwise;
    };
    language.usual = spacing_of(LocalizationManager::kDefaultLanguage, Spacing());
    const auto texts = LocalizationService::Current();
    language.current = spacing_of(texts ? texts->CurrentLocalization() : "", language.usual);
    language.day = LocalizationService::Get("common.abbreviation.day");
    language.hour = LocalizationService::Get("common.abbreviation.hour");
    language.minute = LocalizationService::Get("common.abbreviation.minute");
    language.second = LocalizationService::Get("common.abbreviation.second");
}
