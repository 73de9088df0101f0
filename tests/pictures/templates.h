// Templates of the test scenes, which lie beside them, and of the game.
#pragma once
#include "engine/scene/fields.h"

Templates& SceneTemplates();

// Shows one on a canvas of its own, as windows are: the one with the higher render layer stands in front.
SceneObject* ShowWindow(const std::string& name, int layer = 31);
