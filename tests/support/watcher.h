// Somebody before the screen: looks on for some seconds, and taps what is seen there.
#pragma once
#include <gtest/gtest.h>
#include "engine/draw/camera.h"
#include "engine/scene/frame.h"
#include "support/thumb.h"

inline void Wait(double seconds) {
    for (int i = 0; i < std::lround(seconds * 60); ++i) Frame::Step(1 / 60.0);
}
inline void Tap(const SceneObject& part, Vec2 where = {0.5F, 0.5F}) {
    const auto* eye = Touch::Eye(part);
    ASSERT_TRUE(eye) << "nobody sees " << part.name;
    const Vec2 at = eye->ToScreen(part.box->InWorld(where).Flat());
    Thumb::Down(0, at);
    Thumb::Up(0, at);
}
