#include "engine/scene/scene_load.h"
#include "engine/scene/frame_share.h"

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
    while (ready_ < needs_.size()) {
        FrameShare share;
        do needs_[ready_++]();
        while (!share.IsUsedUp() && ready_ < needs_.size());
        co_await NextFrame();
    }
    Scene::Leave();
    co_await NextFrame();  // by then the old objects are freed
    build_();
    done_();
    Where()->Destroy();
}
