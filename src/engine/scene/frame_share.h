// How much of a frame slow work may take, so that all stays smooth: ask after each of its steps. A running game
// measures; where frames are stepped by hand it is a number of steps, and the same game comes out every time.
#pragma once
#include <chrono>

class FrameShare {
public:
    bool IsUsedUp() {
        constexpr int kSteps = 8;
        constexpr auto kTime = std::chrono::milliseconds(10);
        return measures ? Steady::now() - begun_ >= kTime : ++steps_ >= kSteps;
    }
    static inline bool measures = false;

private:
    using Steady = std::chrono::steady_clock;
    Steady::time_point begun_ = Steady::now();
    int steps_ = 0;
};
