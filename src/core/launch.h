// For a start that takes too long: where the time went, and an end for one that never gets there.
#pragma once
#include <string_view>

struct ApplicationLoadingInfo {
    static void LogStep(std::string_view step, std::string_view about = {});  // "3 (1.25s) => step about"
    static void LogLoadingQueue();                                            // all steps so far, as one warning
};
struct LaunchWatchdog {
    static void Run(double seconds);  // quits the game after so many, whatever happens until then
};
