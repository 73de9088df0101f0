// Replaces the current scene by another one. First runs all `load_steps`, a few in each frame, while the current scene
// goes on. Then calls Scene::Leave(), and `build` to create the new scene.
#pragma once
#include "engine/scene/scene.h"

class SceneLoad : public Behaviour {
public:
    // Begins to load. `done` is called after `build`; after that, the returned Handle is null.
    static Handle<SceneLoad> Begin(std::vector<Later<>> load_steps, Later<> build, Later<> done);
    float Progress() const { return static_cast<float>(finished_steps_) / static_cast<float>(load_steps_.size() + 1); }

private:
    Routine Load();
    std::vector<Later<>> load_steps_;
    std::size_t finished_steps_ = 0;
    Later<> build_, done_;
};
