// Simulates a slow device: one frame in twelve takes 40 to 400 milliseconds. Until that time has passed, Frame::Step()
// does nothing, and touches wait for the end of the long frame.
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
    // Of the current frame, in seconds: time passed so far, and total length.
    static inline double passed_ = 0, takes_ = 0;
};
