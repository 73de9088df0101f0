// Calendar dates, spans of time, and the device's clock. All are plain values in ticks of 100 ns.
// A date doesn't know whether it is UTC or local: names say it, and ToLocal and ToUtc convert.
// Dates reach from year 1 to 9999; sums that would leave that stop at its ends.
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
    static TimeSpan Of(double seconds);  // stops at the largest
    static constexpr TimeSpan OfMillis(std::int64_t ms) { return {ms * (kSecond / 1000)}; }
    constexpr double Seconds() const { return static_cast<double>(ticks) / kSecond; }
    constexpr std::int64_t WholeSeconds() const { return ticks / kSecond; }  // towards zero, as all whole parts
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
    std::int64_t ticks = 0;  // since the first moment of year 1

    static constexpr DateTime Min() { return {}; }
    static constexpr DateTime Max() { return {3'652'059 * TimeSpan::kDay - 1}; }
    static DateTime Of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
    static DateTime OfUnix(std::int64_t seconds);
    std::int64_t Unix() const;  // whole seconds since 1970, rounded down

    struct Parts {
        int year, month, day, hour, minute, second;
    };
    Parts Split() const;
    int DayOfWeek() const { return static_cast<int>((ticks / TimeSpan::kDay + 1) % 7); }  // 0: Sunday
    DateTime Midnight() const { return {ticks - ticks % TimeSpan::kDay}; }

    std::string Sortable() const;  // 2024-05-01T13:45:10
    std::string Iso() const;       // 2024-05-01T13:45:10.25Z, for a UTC date

    // The UTC date that a text of a file or server names: ISO 8601 and its looser kin, month/day/year, or as in HTTP.
    // A text without a zone means `zone`.
    enum class Zone { Utc, Local };
    static std::optional<DateTime> Parse(std::string_view text, Zone zone);

    friend constexpr auto operator<=>(DateTime, DateTime) = default;
    friend DateTime operator+(DateTime a, TimeSpan b);
    friend DateTime operator-(DateTime a, TimeSpan b);
    friend constexpr TimeSpan operator-(DateTime a, DateTime b) { return {a.ticks - b.ticks}; }
};
bool FitsAfter(DateTime date, TimeSpan span);  // is date + span a date?

// By the rules of the device's time zone, daylight saving included. An hour that comes twice is read as standard time.
DateTime ToLocal(DateTime utc);
DateTime ToUtc(DateTime local);

// What the device says. The player can change it: what must not be cheated runs on the game clock instead.
struct DeviceClock {
    static DateTime UtcNow();
    static DateTime Now() { return ToLocal(UtcNow()); }
    static std::int64_t Unix() { return UtcNow().Unix(); }
    static std::int64_t Monotonic();  // ms; only goes forward, counts sleep, begins anew with the device
    static void RereadZone();         // after a pause: the player may have travelled

    // For tests: stands still from now on and moves only by Step.
    static void Hold(DateTime utc);
    static void Step(TimeSpan span);
    static void Release();
};
