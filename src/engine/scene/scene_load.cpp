#include "engine/scene/scene_load.h"
#include <chrono>

Handle<SceneLoad> SceneLoad::Begin(std::vector<Later<>> needs, Later<> build, Later<> done) {
    auto* object = Scene::Add("[SceneLoad]");
    object->stays = true;
    const Handle load = object->Add<SceneLoad>();
    load->needs_ = std::move(needs);
    load->build_ = std::move(build);
    load->done_ = std::move(done);
    load->StartRoutine(load->Load());
    return load;
}

Routine SceneLoad::Load() {
    using Steady = std::chrono::steady_clock;
    constexpr auto kShare = std::chrono::milliseconds(10);  // of a frame
    while (ready_ < needs_.size()) {
        const auto begun = Steady::now();
        do needs_[ready_++]();
        while (ready_ < needs_.size() && Steady::now() - begun < kShare);
        co_await NextFrame();
    }
    Scene::Leave();
    co_await NextFrame();  // by then the old objects are freed
    build_();
    done_();
    Where()->Destroy();
}
