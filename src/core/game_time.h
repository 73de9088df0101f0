// The game's time: what timers, schedules and refills run on, so that setting the device's clock wins nothing.
// The clock itself is SecuredTimeManager (secured_time.h); until one is installed the device's clock answers.
// A date knows no zone: where `utc` is false, both sides of a sum are wall-clock readings of the device's zone.
#pragma once
#include <string>
#include <string_view>
#include "engine/system/time.h"

struct DateTimeExtension {
    static DateTime GetCurrentTime(bool utc = true);
    static TimeSpan GetTime(DateTime since, bool utc = true);      // passed since then; negative for a time to come
    static TimeSpan GetTimeLeft(DateTime until, bool utc = true);  // negative once it has passed

    static DateTime UnixTimeToDateTime(std::int64_t seconds) { return DateTime::OfUnix(seconds); }
    static std::int64_t ConvertToUnixTime(DateTime date);  // towards zero
    // When something began, as it was kept. One that lies ahead was written under a wrong date and counts as now.
    static DateTime SavedStart(std::int64_t seconds, bool utc = true);
    static std::int64_t ConvertToUnixTimeMilliseconds(DateTime date);

    // How many whole steps of `delay` seconds have passed since `then`, and when the last of them was over.
    struct Steps {
        int count;
        DateTime last;
    };
    static Steps CountOfStepsPassedWhenAppWasInBackground(DateTime then, int delay, bool utc = true);
    static Steps CountOfStepsPassedWhenAppWasInBackground(std::int64_t then, int delay, bool utc = true);  // 0: never

    // A span as players read it, rounded to the second: "3:02:07", or with words "3h 02m". Past times read as zero.
    struct Look {
        bool icon = false;             // the timer's picture before it
        std::string_view format = {};  // {0} is the icon, {1} the time
        bool colon = true;             // "3:02:07" rather than localized units
        bool days = false;
        bool seconds = true;
        bool two_numbers = false;      // only the two largest
        bool default_spacing = false;  // of digits, as in English, whatever the language
    };
    static std::string TimeFormat(TimeSpan time, const Look& look);
    static std::string GetDelayText(int seconds, const Look& look);
    static std::string GetTimeLeftText(DateTime until, bool utc, const Look& look);
    static std::string GetDelayText(int seconds) { return GetDelayText(seconds, Look{}); }
    static std::string GetTimeLeftText(DateTime until, bool utc = true) { return GetTimeLeftText(until, utc, Look{}); }

    static void InitLocalization();  // after each change of the language: units and spacing of its digits
};
