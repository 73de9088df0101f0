// Acts like a player in front of the screen: Wait() runs the game for some seconds, Tap() taps an object that is
// visible.
#pragma once
#include <gtest/gtest.h>
#include "engine/draw/camera.h"
#include "engine/scene/frame.h"
#include "support/thumb.h"

inline void Wait(double seconds) {
    for (int i = 0; i < std::lround(seconds * 60); ++i) Frame::Step(1 / 60.0);
}
inline void Tap(const SceneObject& part, Vec2 where = {0.5F, 0.5F}) {
    const auto* eye = Touch::CameraOf(part);
    ASSERT_TRUE(eye) << "no camera shows " << part.name;
    const Vec2 at = eye->ToScreen(part.box->InWorld(where).Flat());
    Thumb::Down(0, at);
    Thumb::Up(0, at);
}
