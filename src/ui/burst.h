// Sparks and the like, once, at a part of a window.
#pragma once
#include <string_view>

class SceneObject;

void Burst(SceneObject& at, std::string_view effect);
