// Another scene takes the place of the present one. What it needs is made ready first, in every frame as much as leaves
// it smooth, while all that stands goes on; then the present one goes, but for what stays, and the new one is built.
#pragma once
#include "engine/scene/scene.h"

class SceneLoad : public Behaviour {
public:
    // `done` comes once the new scene stands; the answer is none from then on.
    static Handle<SceneLoad> Begin(std::vector<Later<>> needs, Later<> build, Later<> done);
    float Progress() const { return static_cast<float>(ready_) / static_cast<float>(needs_.size() + 1); }

private:
    Routine Load();
    std::vector<Later<>> needs_;
    std::size_t ready_ = 0;  // of the needs
    Later<> build_, done_;
};
