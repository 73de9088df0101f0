#include "engine/scene/scene_load.h"
#include "engine/scene/frame_budget.h"

Handle<SceneLoad> SceneLoad::Begin(std::vector<Later<>> load_steps, Later<> build, Later<> done) {
    auto* object = Scene::Add("[SceneLoad]");
    object->stays = true;
    const Handle load = object->Add<SceneLoad>();
    load->load_steps_ = std::move(load_steps);
    load->build_ = std::move(build);
    load->done_ = std::move(done);
    load->StartRoutine(load->Load());
    return load;
}

Routine SceneLoad::Load() {
    while (finished_steps_ < load_steps_.size()) {
        FrameBudget budget;
        do load_steps_[finished_steps_++]();
        while (!budget.IsUsedUp() && finished_steps_ < load_steps_.size());
        co_await NextFrame();
    }
    Scene::Leave();
    co_await NextFrame();  // The old objects are freed at the end of this frame.
    build_();
    done_();
    Owner()->Destroy();
}
