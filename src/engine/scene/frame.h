// Runs one frame. Its phases are, in this order: results from other threads, input, updates, routines, tweens, late
// updates, layout, callbacks of AtEnd, layout again, drawing, freeing of destroyed objects. Other modules add functions
// to a phase with Join; these functions stay until the program ends.
#pragma once
#include "engine/base/clock.h"
#include "engine/base/later.h"

struct Frame {
    enum Phase { kAnswers, kInput, kLayout, kDraw, kPhases };
    using Part = void (*)();
    // Adds a function to a phase, after those added earlier. Returns true, so that it can be called before main():
    //     static const bool registered = Frame::Join(Frame::kInput, Listen);
    static bool Join(Phase phase, Part part);

    static void AtEnd(Later<> call);  // Calls `call` once, at the end of this frame.

    static void Step(double real_seconds);  // Runs one frame with a length of `real_seconds`.
    static std::uint64_t Count();           // Frames since the start.

    // For tests that simulate a slow device: called at the start of Step(). May change the length of the frame, or
    // return false to skip the frame.
    static inline bool (*stretch)(double& real_seconds) = nullptr;
};
