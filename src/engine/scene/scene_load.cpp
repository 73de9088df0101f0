#include "engine/scene/scene_load.h"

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
    constexpr std::size_t kFrames = 8;
    const std::size_t share = (needs_.size() + kFrames - 1) / kFrames;
    while (ready_ < needs_.size()) {
        for (const std::size_t end = std::min(ready_ + share, needs_.size()); ready_ < end; ++ready_) needs_[ready_]();
        co_await NextFrame();
    }
    Scene::Leave();
    co_await NextFrame();  // by then the old objects are freed
    build_();
    done_();
    Where()->Destroy();
}
