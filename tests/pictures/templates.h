// Templates of the test scenes, which lie beside them, and of the game.
#pragma once
#include "engine/scene/fields.h"

Templates& SceneTemplates();

SceneObject* ShowWindow(const std::string& name);  // in front of all
