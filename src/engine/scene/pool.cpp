#include "engine/scene/pool.h"

std::shared_ptr<SceneObject> Pool::Take() {
    std::shared_ptr<SceneObject> o;
    if (idle_.empty()) o = copy_();
    else { o = std::move(idle_.back()); idle_.pop_back(); }
    out_.push_back(o);
    o->Each([&](SceneObject& x) {
        x.BeginUse(&x == o.get());
        for (auto& b : x.Behaviours()) b->BeginUse(&x == o.get());
    });
    return o;
}
void Pool::Return(SceneObject& o) {
    auto i = std::find_if(out_.begin(), out_.end(), [&](auto& x) { return x.get() == &o; });
    if (i == out_.end()) throw std::logic_error("given back twice, or not from this pool: " + o.name);
    auto keep = std::move(*i);
    out_.erase(i);
    keep->Detach();
    keep->Each([&](SceneObject& x) { x.EndUse(); for (auto& b : x.Behaviours()) b->EndUse(); });
    idle_.push_back(std::move(keep));
}
