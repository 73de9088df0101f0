// Templates for test scenes: from tests/pictures or, if missing there, from the game.
#pragma once
#include "engine/scene/fields.h"

Templates& SceneTemplates();

SceneObject* ShowWindow(const std::string& name);  // Adds the window in front of everything else.
