// Tools for problems at the start of the game: a log of the loading steps, and a time limit.
#pragma once
#include <string_view>

struct ApplicationLoadingInfo {
    // Adds a line to the log of the loading steps, such as "3 (1.25s) => step about".
    static void LogStep(std::string_view step, std::string_view about = {});
    static void LogLoadingQueue();  // Logs all steps so far, as one warning.
};
struct LaunchWatchdog {
    static void Run(double seconds);  // Quits the game after this time, even while it is loading.
};
