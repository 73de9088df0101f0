// Plays an effect once, such as sparks, on a part of a window. `effect`: the name of its template.
#pragma once
#include <string_view>

class SceneObject;

void Burst(SceneObject& at, std::string_view effect);
