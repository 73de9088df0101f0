// The time of frames, in whole microseconds: ten steps of 0.1 s are one second. Scaled time follows `scale` and stands
// still at 0; real time goes on. Nothing here reads a clock: who runs the frames says how long they were, so a test
// runs ten minutes of play in a blink. For dates see system/time.h.
#pragma once
#include <cmath>
#include <cstdint>

using Time = std::int64_t;
inline Time Micro(double seconds) { return std::llround(seconds * 1e6); }

struct Clock {
    static inline double scale = 1;
    static double Now() { return static_cast<double>(now_) / 1e6; }  // scaled seconds since the start
    static double RealNow() { return static_cast<double>(real_) / 1e6; }
    static double Delta() { return static_cast<double>(delta_) / 1e6; }  // of this frame
    static double RealDelta() { return static_cast<double>(real_delta_) / 1e6; }

private:
    friend struct Frame;
    static inline Time now_ = 0, real_ = 0, delta_ = 0, real_delta_ = 0;
};
