// One frame: answers from outside, input, updates, routines, tweens, late updates, layout, ends of frame (and layout
// again for what they changed), drawing, freeing. Whatever takes part joins a phase once, for good.
#pragma once
#include "engine/base/clock.h"
#include "engine/base/later.h"

struct Frame {
    enum Phase { kAnswers, kInput, kLayout, kDraw, kPhases };
    using Part = void (*)();
    static bool Join(Phase phase,
                     Part part);  // answers true, to be called when a constant is made; in the order joined

    static void AtEnd(Later<> call);  // once, with the ends of this frame

    static void Step(double real_seconds);  // scaled time passes by Clock::scale
    static std::uint64_t Count();           // frames since the start
};
