// Clock: how long the game has run, as the sum of all frames. Counted in whole microseconds, so that ten steps of 0.1 s
// are exactly one second. Now() runs `scale` times as fast as RealNow(), and stands still while `scale` is 0. The
// device's clock isn't used: the caller of Frame::Step passes the length of the frame, so a test can run ten minutes of
// play at once. For dates see system/time.h.
#pragma once
#include <cmath>
#include <cstdint>

using Time = std::int64_t;
inline Time Micro(double seconds) { return std::llround(seconds * 1e6); }

struct Clock {
    static inline double scale = 1;
    static double Now() { return static_cast<double>(now_) / 1e6; }  // In seconds since the start; `scale` applies.
    static double RealNow() { return static_cast<double>(real_) / 1e6; }
    static double Delta() { return static_cast<double>(delta_) / 1e6; }  // Length of this frame.
    static double RealDelta() { return static_cast<double>(real_delta_) / 1e6; }

private:
    friend struct Frame;
    static inline Time now_ = 0, real_ = 0, delta_ = 0, real_delta_ = 0;
};
