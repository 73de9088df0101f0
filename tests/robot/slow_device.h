// Frames as a slow device makes them: one in twelve takes 40 to 400 milliseconds. Whoever steps frames then waits for
// it without seeing any, and what fingers do meanwhile comes all at once.
//
//     SlowDevice::Begin(seed);
//     SlowDevice::End();
#pragma once
#include "engine/scene/frame.h"
#include "engine/system/random.h"
#include "support/thumb.h"

class SlowDevice {
public:
    static void Begin(int seed) {
        random_ = Random(seed);
        passed_ = takes_ = 0;
        Frame::stretch = Stretch;
    }
    static void End() {
        Frame::stretch = nullptr;
        Thumb::ahead = 0;
    }

private:
    static bool Stretch(double& seconds) {
        if (takes_ == 0 && random_.Below(12) == 0) takes_ = random_.Float(0.04F, 0.4F);
        Thumb::ahead = passed_ += seconds;
        if (passed_ < takes_) return false;
        seconds = std::exchange(passed_, 0);
        Thumb::ahead = takes_ = 0;
        return true;
    }
    static inline Random random_{0};
    static inline double passed_ = 0, takes_ = 0;  // of the frame that is being made
};
