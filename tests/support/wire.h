// Runs frames until `met` returns true, slowly enough for a real server to respond. The test fails after some ten
// seconds.
#pragma once
#include <gtest/gtest.h>
#include <chrono>
#include <thread>
#include "engine/scene/frame.h"

template <class Met>
void WaitFor(Met met) {
    for (int i = 0; i < 10'000 && !met(); ++i) {
        Frame::Step(0.005);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_TRUE(met());
}
