// Ends the game as if the process had ended: all services and objects are removed, and nothing is saved.
#pragma once
#include "core/service.h"
#include "engine/scene/scene.h"

inline void EndGame() {
    Services::RemoveAll();
    Scene::Clear();
    ObjectDeleter::EndFrame();
}
