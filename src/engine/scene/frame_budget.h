// Spreads slow work over several frames, so that the game stays smooth. Create a FrameBudget in each frame and call
// IsUsedUp() after each step of the work: if it returns true, go on in the next frame.
#pragma once
#include <chrono>

class FrameBudget {
public:
    bool IsUsedUp() {
        constexpr int kSteps = 8;
        constexpr auto kTime = std::chrono::milliseconds(10);
        return measures ? Steady::now() - begun_ >= kTime : ++steps_ >= kSteps;
    }
    // True in the running game: the budget is 10 ms per frame. False in tests: 8 steps, so that results are always the
    // same.
    static inline bool measures = false;

private:
    using Steady = std::chrono::steady_clock;
    Steady::time_point begun_ = Steady::now();
    int steps_ = 0;
};
