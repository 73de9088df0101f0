// Dates, time spans and the device's clock. One tick is 100 ns. A DateTime doesn't store whether it is UTC or local
// time: show this in the variable's name, and convert with ToLocal() and ToUtc(). Dates go from year 1 to 9999; sums
// outside this range become the first or last date.
#pragma once
#include <compare>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

struct TimeSpan {
    static constexpr std::int64_t kSecond = 10'000'000, kDay = 86'400 * kSecond;
    std::int64_t ticks = 0;

    static constexpr TimeSpan Max() { return {std::numeric_limits<std::int64_t>::max()}; }
    static TimeSpan Of(double seconds);  // Returns Max() if `seconds` is too large.
    static constexpr TimeSpan OfMillis(std::int64_t ms) { return {ms * (kSecond / 1000)}; }
    constexpr double Seconds() const { return static_cast<double>(ticks) / kSecond; }
    // Rounded towards 0, like the functions below.
    constexpr std::int64_t WholeSeconds() const { return ticks / kSecond; }
    constexpr std::int64_t Millis() const { return ticks / (kSecond / 1000); }
    constexpr std::int64_t Days() const { return ticks / kDay; }
    constexpr int Hour() const { return static_cast<int>(ticks / (kSecond * 3600) % 24); }
    constexpr int Minute() const { return static_cast<int>(ticks / (kSecond * 60) % 60); }
    constexpr int Second() const { return static_cast<int>(ticks / kSecond % 60); }
    friend constexpr auto operator<=>(TimeSpan, TimeSpan) = default;
    friend TimeSpan operator+(TimeSpan a, TimeSpan b);
    friend TimeSpan operator-(TimeSpan a, TimeSpan b);
};

struct DateTime {
    std::int64_t ticks = 0;  // Since the start of year 1.

    static constexpr DateTime Min() { return {}; }
    static constexpr DateTime Max() { return {3'652'059 * TimeSpan::kDay - 1}; }
    static DateTime Of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
    static DateTime OfUnix(std::int64_t seconds);
    std::int64_t Unix() const;  // Seconds since 1970, rounded down.

    struct Parts {
        int year, month, day, hour, minute, second;
    };
    Parts Split() const;
    int DayOfWeek() const { return static_cast<int>((ticks / TimeSpan::kDay + 1) % 7); }  // 0: Sunday.
    DateTime Midnight() const { return {ticks - ticks % TimeSpan::kDay}; }

    std::string Sortable() const;  // For example 2024-05-01T13:45:10.
    // For UTC dates, for example 2024-05-01T13:45:10.25Z.
    std::string Iso() const;

    // Reads a date as files and servers write it: ISO 8601 and similar forms, month/day/year, or the format of HTTP
    // headers. Returns UTC, or null if the text is invalid. `zone` is used if the text doesn't contain a time zone.
    enum class Zone { Utc, Local };
    static std::optional<DateTime> Parse(std::string_view text, Zone zone);

    friend constexpr auto operator<=>(DateTime, DateTime) = default;
    friend DateTime operator+(DateTime a, TimeSpan b);
    friend DateTime operator-(DateTime a, TimeSpan b);
    friend constexpr TimeSpan operator-(DateTime a, DateTime b) { return {a.ticks - b.ticks}; }
};
bool FitsAfter(DateTime date, TimeSpan span);  // True if date + span is within the range of dates.

// Both functions use the device's time zone, with daylight saving time. When clocks are set back, one local hour occurs
// twice: ToUtc() assumes standard time.
DateTime ToLocal(DateTime utc);
DateTime ToUtc(DateTime local);

// The device's clock. Players can change it: to prevent cheating, the game's rules use core/game_time.h instead.
struct DeviceClock {
    static DateTime UtcNow();
    static DateTime Now() { return ToLocal(UtcNow()); }
    static std::int64_t Unix() { return UtcNow().Unix(); }
    // In ms since the device was started, including sleep. Never goes back.
    static std::int64_t Monotonic();
    static void RereadZone();  // Call after a pause: the device may be in another time zone.

    // For tests: Hold() stops the clock, Step() moves it, Release() returns to the real time.
    static void Hold(DateTime utc);
    static void Step(TimeSpan span);
    static void Release();
};
