// The frame, step by step: input, updates, routines, tweens, late updates, layout, ends of frame, drawing, freeing.
#pragma once
#include "engine/scene/scene.h"

struct Frame {
    static void Step(double dt, double real = -1);  // seconds; real: unscaled, the same unless told
};
