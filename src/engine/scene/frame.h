// One frame: answers from outside, input, updates, routines, tweens, late updates, layout, ends of frame (and layout
// again for what they changed), drawing, freeing. Whatever takes part joins a phase once, for good.
#pragma once
#include "engine/base/clock.h"
#include "engine/base/later.h"

struct Frame {
    enum Phase { kAnswers, kInput, kLayout, kDraw, kPhases };
    using Part = void (*)();
    // A phase runs its parts in the order in which they joined. Answers true, so that a constant can do it:
    //     static const bool registered = Frame::Join(Frame::kInput, Listen);
    static bool Join(Phase phase, Part part);

    static void AtEnd(Later<> call);  // once, with the ends of this frame

    static void Step(double real_seconds);  // scaled time passes by Clock::scale
    static std::uint64_t Count();           // frames since the start

    // Tests make a slow device with it: how long this frame really takes; false when one before it took so long that
    // this one never comes.
    static inline bool (*stretch)(double& real_seconds) = nullptr;
};
