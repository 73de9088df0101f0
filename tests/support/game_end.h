// All that runs ends, as with the program: nothing is saved, and nobody is asked.
#pragma once
#include "core/service.h"
#include "engine/scene/scene.h"

inline void EndGame() {
    Services::RemoveAll();
    Scene::Clear();
    Undertaker::EndFrame();
}
