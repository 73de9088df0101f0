#include "engine/scene/pool.h"

template <class F>
static void EachBehaviour(SceneObject& top, F f) {
    top.Each([&](SceneObject& o) {
        for (const auto& b : std::vector(o.Behaviours())) Guarded(*b, [&] { f(*b); });
    });
}

Pool::Pool(std::function<std::shared_ptr<SceneObject>()> copy) : copy_(std::move(copy)) {
    // Forget the objects that Scene::Leave() has destroyed. This callback needs no owner: `on_scene_left_` disconnects
    // it when the pool is destroyed.
    on_scene_left_ = Scene::OnLeft.Connect(
        Later<>(Always{[this] { std::erase_if(taken_, [](auto& o) { return o.second->Gone(); }); }}));
}

std::shared_ptr<SceneObject> Pool::Take() {
    std::shared_ptr<SceneObject> o;
    if (idle_.empty()) o = copy_();
    else {
        o = std::move(idle_.back());
        idle_.pop_back();
    }
    if (!o) return nullptr;
    taken_[o.get()] = o;
    o->Each([&](SceneObject& x) {
        x.BeginUse(&x == o.get());
        for (auto& b : x.Behaviours()) b->BeginUse(&x == o.get());
    });
    o->SetActive(true);
    EachBehaviour(*o, [](Behaviour& b) { b.OnTaken(); });
    return o;
}

void Pool::Return(SceneObject& o) {
    const auto i = taken_.find(&o);
    if (i == taken_.end() || o.Gone()) throw std::logic_error("returned twice, or not taken from this pool: " + o.name);
    const auto keep = std::move(i->second);
    taken_.erase(i);
    EachBehaviour(o, [](Behaviour& b) { b.OnReturned(); });
    keep->Detach();
    keep->Each([](SceneObject& x) {
        x.EndUse();
        for (auto& b : x.Behaviours()) b->EndUse();
    });
    idle_.push_back(keep);
}
