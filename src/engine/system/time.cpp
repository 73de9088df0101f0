#include "engine/system/time.h"
#include <fmt/format.h>
#include <algorithm>
#include <array>
#include <charconv>
#include <chrono>
#include <cmath>
#include <ctime>
#include "engine/system/plain_text.h"

namespace {
constexpr std::int64_t kUnixStart = 719'162 * TimeSpan::kDay;  // Start of 1970, in ticks.
constexpr std::chrono::sys_days kFirstDay{std::chrono::year{1} / 1 / 1};

std::optional<DateTime> held;
std::int64_t held_monotonic = 0;

std::int64_t Sum(std::int64_t a, std::int64_t b) {
    std::int64_t sum;
    if (!__builtin_add_overflow(a, b, &sum)) return sum;
    return b > 0 ? std::numeric_limits<std::int64_t>::max() : std::numeric_limits<std::int64_t>::min();
}
std::int64_t Negated(std::int64_t a) {
    return a == std::numeric_limits<std::int64_t>::min() ? TimeSpan::Max().ticks : -a;
}
DateTime Within(std::int64_t ticks) { return {std::clamp(ticks, DateTime::Min().ticks, DateTime::Max().ticks)}; }

// Local time minus UTC at the moment `utc`, in ticks.
std::int64_t UtcOffset(std::int64_t utc) {
    const std::time_t t = Within(utc).Unix();
    std::tm local{};
    localtime_r(&t, &local);
    return local.tm_gmtoff * TimeSpan::kSecond;
}

// Reads a date from left to right, part by part.
struct DateReader {
    std::string_view rest;

    bool Skip(char c) {
        if (rest.empty() || rest.front() != c) return false;
        rest.remove_prefix(1);
        return true;
    }
    bool Number(int& n, std::size_t most) {
        const auto [end, error] = std::from_chars(rest.data(), rest.data() + std::min(most, rest.size()), n);
        if (error != std::errc{} || rest.front() == '-') return false;
        rest.remove_prefix(static_cast<std::size_t>(end - rest.data()));
        return true;
    }
    bool Year(int& n) {  // Four digits are required: two could mean any century.
        const auto before = rest.size();
        return Number(n, 4) && before - rest.size() == 4;
    }
    // `names`: names of three letters each, without spaces, such as "JanFebMar". Sets `n` to the number of the name,
    // from 1.
    bool Name(std::string_view names, int& n) {
        if (rest.size() < 3) return false;
        const auto at = names.find(rest.substr(0, 3));
        if (at == names.npos || at % 3 != 0) return false;
        n = static_cast<int>(at / 3) + 1;
        rest.remove_prefix(3);
        return true;
    }
    void Blanks() {
        while (Skip(' ')) {}
    }
};

bool ReadClock(DateReader& r, DateTime::Parts& p, std::int64_t& fraction) {
    if (!r.Number(p.hour, 2) || !r.Skip(':') || !r.Number(p.minute, 2)) return false;
    if (!r.Skip(':')) return true;
    if (!r.Number(p.second, 2)) return false;
    if (!r.Skip('.')) return true;
    std::int64_t worth = TimeSpan::kSecond / 10;
    bool any = false;
    while (!r.rest.empty() && r.rest.front() >= '0' && r.rest.front() <= '9') {
        fraction += (r.rest.front() - '0') * worth;
        worth /= 10;
        any = true;
        r.rest.remove_prefix(1);
    }
    return any;
}

// Reads "Z", "GMT", "+02:00" or "+0200". `offset` stays null if there is no time zone. Returns false if the text is
// invalid.
bool ReadZone(DateReader& r, std::optional<std::int64_t>& offset) {
    r.Blanks();
    if (r.rest.empty()) return true;
    if (r.rest == "Z" || r.rest == "z" || r.rest == "GMT" || r.rest == "UTC") {
        offset = 0;
        return true;
    }
    const int sign = r.rest.front() == '-' ? -1 : 1;
    if (!r.Skip('-') && !r.Skip('+')) return false;
    int hours = 0, minutes = 0;
    if (!r.Number(hours, 2)) return false;
    r.Skip(':');
    if (!r.rest.empty() && !r.Number(minutes, 2)) return false;
    if (!r.rest.empty() || hours > 14 || minutes > 59) return false;
    offset = sign * (hours * 60 + minutes) * 60 * TimeSpan::kSecond;
    return true;
}
}  // namespace

TimeSpan TimeSpan::Of(double seconds) {
    const double ticks = seconds * kSecond;
    if (ticks >= 9.2233720368547758e18) return Max();
    if (ticks <= -9.2233720368547758e18) return {std::numeric_limits<std::int64_t>::min()};
    return {std::isnan(ticks) ? 0 : std::llround(ticks)};
}
TimeSpan operator+(TimeSpan a, TimeSpan b) { return {Sum(a.ticks, b.ticks)}; }
TimeSpan operator-(TimeSpan a, TimeSpan b) { return {Sum(a.ticks, Negated(b.ticks))}; }
DateTime operator+(DateTime a, TimeSpan b) { return Within(Sum(a.ticks, b.ticks)); }
DateTime operator-(DateTime a, TimeSpan b) { return Within(Sum(a.ticks, Negated(b.ticks))); }
bool FitsAfter(DateTime date, TimeSpan span) {
    const std::int64_t sum = Sum(date.ticks, span.ticks);
    return sum == Within(sum).ticks;
}

DateTime DateTime::Of(int year, int month, int day, int hour, int minute, int second) {
    const std::chrono::sys_days date = std::chrono::year{year} / month / day;
    return Within((date - kFirstDay).count() * TimeSpan::kDay +
                  (hour * 3600LL + minute * 60LL + second) * TimeSpan::kSecond);
}

DateTime DateTime::OfUnix(std::int64_t seconds) {
    const std::int64_t last = Max().Unix(), first = Min().Unix();
    if (seconds > last) return Max();
    if (seconds < first) return Min();
    return {kUnixStart + seconds * TimeSpan::kSecond};
}

std::int64_t DateTime::Unix() const { return ticks / TimeSpan::kSecond - kUnixStart / TimeSpan::kSecond; }

DateTime::Parts DateTime::Split() const {
    const std::chrono::year_month_day date{kFirstDay + std::chrono::days{ticks / TimeSpan::kDay}};
    const TimeSpan clock{ticks % TimeSpan::kDay};
    return {static_cast<int>(date.year()),
            static_cast<int>(static_cast<unsigned>(date.month())),
            static_cast<int>(static_cast<unsigned>(date.day())),
            clock.Hour(),
            clock.Minute(),
            clock.Second()};
}

std::string DateTime::Sortable() const {
    const auto p = Split();
    return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}", p.year, p.month, p.day, p.hour, p.minute, p.second);
}

std::string DateTime::Iso() const {
    std::string text = Sortable();
    if (const std::int64_t fraction = ticks % TimeSpan::kSecond) {
        text += fmt::format(".{:07}", fraction);
        text.erase(text.find_last_not_of('0') + 1);
    }
    return text + 'Z';
}

std::optional<DateTime> DateTime::Parse(std::string_view text, Zone zone) {
    text = Trimmed(text);
    DateReader r{text};
    Parts p{};
    std::int64_t fraction = 0;
    std::optional<std::int64_t> offset;
    if (int weekday; r.Name("MonTueWedThuFriSatSun", weekday)) {  // For example: Wed, 01 May 2024 13:45:10 GMT
        if (!r.Skip(',')) return {};
        r.Blanks();
        if (!r.Number(p.day, 2) || !r.Skip(' ') || !r.Name("JanFebMarAprMayJunJulAugSepOctNovDec", p.month) ||
            !r.Skip(' ') || !r.Year(p.year) || !r.Skip(' ') || !ReadClock(r, p, fraction))
            return {};
    } else {
        const char between = text.find('/') != text.npos ? '/' : '-';
        const bool year_last = text.find(between) < 4;  // As in 05/01/2024.
        const auto day_and_month = [&] { return r.Number(p.month, 2) && r.Skip(between) && r.Number(p.day, 2); };
        if (year_last ? !(between == '/' && day_and_month() && r.Skip(between) && r.Year(p.year))
                      : !(r.Year(p.year) && r.Skip(between) && day_and_month()))
            return {};
        if ((r.Skip('T') || r.Skip(' ')) && !ReadClock(r, p, fraction)) return {};
    }
    if (!ReadZone(r, offset)) return {};
    const std::chrono::year_month_day date = std::chrono::year{p.year} / p.month / p.day;
    if (p.year < 1 || !date.ok() || p.hour > 23 || p.minute > 59 || p.second > 59) return {};
    const DateTime read{Of(p.year, p.month, p.day, p.hour, p.minute, p.second).ticks + fraction};
    if (offset) return Within(read.ticks - *offset);
    return zone == Zone::Utc ? read : ToUtc(read);
}

DateTime ToLocal(DateTime utc) { return Within(utc.ticks + UtcOffset(utc.ticks)); }

DateTime ToUtc(DateTime local) {
    // Daylight saving time may begin or end near `local`, so two offsets from UTC are possible. An offset is right if
    // it is also in use at the UTC time calculated with it. If both or neither are right, use standard time.
    const std::int64_t before = UtcOffset(local.ticks - TimeSpan::kDay),
                       after = UtcOffset(local.ticks + TimeSpan::kDay);
    const std::int64_t standard = std::min(before, after), summer = std::max(before, after);
    const bool only_summer = UtcOffset(local.ticks - standard) != standard && UtcOffset(local.ticks - summer) == summer;
    return Within(local.ticks - (only_summer ? summer : standard));
}

DateTime DeviceClock::UtcNow() {
    if (held) return *held;
    std::timespec t{};
    clock_gettime(CLOCK_REALTIME, &t);
    return DateTime::OfUnix(t.tv_sec) + TimeSpan{t.tv_nsec / 100};
}

std::int64_t DeviceClock::Monotonic() {
    if (held) return held_monotonic;
    std::timespec t{};
    clock_gettime(CLOCK_BOOTTIME, &t);
    return t.tv_sec * 1000 + t.tv_nsec / 1'000'000;
}

void DeviceClock::RereadZone() { tzset(); }

void DeviceClock::Hold(DateTime utc) {
    held_monotonic = Monotonic();
    held = utc;
}
void DeviceClock::Step(TimeSpan span) {
    if (!held) return;
    held = *held + span;
    held_monotonic += span.Millis();
}
void DeviceClock::Release() { held.reset(); }
