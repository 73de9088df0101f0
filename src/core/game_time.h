// The game's time, for timers, schedules and refills. It comes from SecuredTimeManager (secured_time.h), so players
// gain nothing by changing the device's clock. Until that manager is installed, the device's clock is used.
// A DateTime has no time zone: the parameter `utc` says whether it is UTC or the device's local time.
#pragma once
#include <string>
#include <string_view>
#include "engine/system/time.h"

struct DateTimeExtension {
    static DateTime GetCurrentTime(bool utc = true);
    // The time that has passed. Negative if `since` is in the future.
    static TimeSpan GetTime(DateTime since, bool utc = true);
    static TimeSpan GetTimeLeft(DateTime until, bool utc = true);  // Negative if `until` is in the past.

    static DateTime UnixTimeToDateTime(std::int64_t seconds) { return DateTime::OfUnix(seconds); }
    static std::int64_t ConvertToUnixTime(DateTime date);  // Rounded towards zero.
    // Converts a saved start time. If it is in the future, it was saved while the device had a wrong date: returns the
    // current time instead.
    static DateTime SavedStart(std::int64_t seconds, bool utc = true);
    static std::int64_t ConvertToUnixTimeMilliseconds(DateTime date);

    // How many whole intervals of `delay` seconds have passed since `then`, and when the last of them ended.
    struct Steps {
        int count;
        DateTime last;
    };
    static Steps CountOfStepsPassedWhenAppWasInBackground(DateTime then, int delay, bool utc = true);
    // `then`: in Unix seconds, always in UTC. If it is 0, nothing has started yet, and the count is 0.
    static Steps CountOfStepsPassedWhenAppWasInBackground(std::int64_t then, int delay, bool utc = true);

    // How a time is shown to the player. Times are rounded to seconds, and negative ones are shown as zero.
    struct Look {
        bool icon = false;             // Show the timer icon before the time.
        std::string_view format = {};  // {0}: the icon, {1}: the time. Empty: the default.
        bool colon = true;             // True: "3:02:07". False: "3h 02m 07s", with localized units.
        bool days = false;
        bool seconds = true;
        bool two_numbers = false;      // Show only the two largest units.
        bool default_spacing = false;  // Space the digits as in English, in every language.
    };
    static std::string TimeFormat(TimeSpan time, const Look& look);
    static std::string GetDelayText(int seconds, const Look& look);
    static std::string GetTimeLeftText(DateTime until, bool utc, const Look& look);
    static std::string GetDelayText(int seconds) { return GetDelayText(seconds, Look{}); }
    static std::string GetTimeLeftText(DateTime until, bool utc = true) { return GetTimeLeftText(until, utc, Look{}); }

    // Loads the unit names and the spacing of digits. Call after each change of the language.
    static void InitLocalization();
};
