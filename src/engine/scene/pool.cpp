#include "engine/scene/pool.h"

template <class F>
static void EachBehaviour(SceneObject& top, F f) {
    top.Each([&](SceneObject& o) {
        for (const auto& b : std::vector(o.Behaviours())) Guarded(*b, [&] { f(*b); });
    });
}

Pool::Pool(std::function<std::shared_ptr<SceneObject>()> copy) : copy_(std::move(copy)) {
    left_ = Scene::OnLeft.Connect(Later<>(Always{[this] {  // no longer than this pool, by left_
        std::erase_if(out_, [](auto& o) { return o.second->Gone(); });
    }}));
}

std::shared_ptr<SceneObject> Pool::Take() {
    std::shared_ptr<SceneObject> o;
    if (idle_.empty()) o = copy_();
    else {
        o = std::move(idle_.back());
        idle_.pop_back();
    }
    if (!o) return nullptr;
    out_[o.get()] = o;
    o->Each([&](SceneObject& x) {
        x.BeginUse(&x == o.get());
        for (auto& b : x.Behaviours()) b->BeginUse(&x == o.get());
    });
    o->SetActive(true);
    EachBehaviour(*o, [](Behaviour& b) { b.OnTaken(); });
    return o;
}

void Pool::Return(SceneObject& o) {
    const auto i = out_.find(&o);
    if (i == out_.end() || o.Gone()) throw std::logic_error("given back twice, or not from this pool: " + o.name);
    const auto keep = std::move(i->second);
    out_.erase(i);
    EachBehaviour(o, [](Behaviour& b) { b.OnReturned(); });
    keep->Detach();
    keep->Each([](SceneObject& x) {
        x.EndUse();
        for (auto& b : x.Behaviours()) b->EndUse();
    });
    idle_.push_back(keep);
}
