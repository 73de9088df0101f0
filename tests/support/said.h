// Checks the order of events: callbacks add letters to `said`, and Said() compares them with the expected ones and
// clears `said`.
//     said += 'a';  // In a callback.
//     EXPECT_TRUE(Said("a"));
#pragma once
#include <gtest/gtest.h>
#include <string>
#include <string_view>
#include <utility>
#include "engine/scene/frame.h"

inline std::string said;
inline testing::AssertionResult Said(std::string_view want) {
    const std::string got = std::exchange(said, "");
    if (got == want) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "the callbacks added '" << got << "' instead of '" << want << "'";
}
inline void Steps(int n, double seconds = 0.1) {
    for (int i = 0; i < n; ++i) Frame::Step(seconds);
}
