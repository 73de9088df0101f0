#include "engine/scene/scene.h"

namespace {
struct RootHolder {
    std::shared_ptr<SceneObject> root;
    ~RootHolder() {
        Scene::Clear();
        ObjectDeleter::EndFrame();
    }
};
std::shared_ptr<SceneObject>& RootOwner() {
    static RootHolder owner;
    return owner.root;
}
}  // namespace

Signal<> Scene::OnLeft;

SceneObject& Scene::Root() {
    auto& root = RootOwner();
    if (!root) {
        root = New<SceneObject>("scene");
        root->active_ = true;
    }
    return *root;
}
void Scene::Leave() {
    for (const auto& object : std::vector(Root().Children()))
        if (!object->stays) object->Destroy();
    OnLeft();
}
void Scene::Clear() {
    if (auto root = std::exchange(RootOwner(), nullptr)) root->Destroy();
}

// Behaviours that need Update or LateUpdate, in the order in which they were enabled. Scene::LateUpdate() removes
// behaviours that need neither any more.
namespace {
struct UpdateEntry {
    Behaviour* b;
    ObjectId id;
};
std::vector<UpdateEntry> update_list;
}  // namespace

void Scene::Enlist(Behaviour& b) {
    if (b.listed_ || !(b.updates_ || b.late_updates_ || !b.started_)) return;
    b.listed_ = true;
    update_list.push_back({&b, b.Id()});
}
void Scene::Update() {
    // Behaviours enabled during this loop are first updated in the next frame.
    const std::size_t n = update_list.size();
    for (std::size_t i = 0; i < n; ++i) {
        const UpdateEntry a = update_list[i];
        if (!detail::slots.Has(a.id) || !a.b->enabled_) continue;
        const auto b = Share(a.b);
        if (!std::exchange(b->started_, true)) b->AsCreated([&] { Guarded(*b, [&] { b->OnStart(); }); });
        if (b->enabled_ && b->updates_) Guarded(*b, [&] { b->Update(); });
    }
}
void Scene::LateUpdate() {
    const std::size_t n = update_list.size();
    for (std::size_t i = 0; i < n; ++i) {
        const UpdateEntry a = update_list[i];
        if (!detail::slots.Has(a.id) || !a.b->enabled_ || !a.b->started_ || !a.b->late_updates_) continue;
        const auto b = Share(a.b);
        Guarded(*b, [&] { b->LateUpdate(); });
    }
    std::erase_if(update_list, [](const UpdateEntry& a) {
        if (!detail::slots.Has(a.id)) return true;
        const bool stays = a.b->enabled_ && (a.b->updates_ || a.b->late_updates_ || !a.b->started_);
        if (!stays) a.b->listed_ = false;
        return !stays;
    });
}

SceneObject* SceneObject::AddChild(std::string name) { return AddChild(New<SceneObject>(std::move(name))); }
// True if `o` is in the scene, and `o` or one of its parents has a Box. `o` may be switched off.
static bool InLiveWindow(const SceneObject& o) {
    bool in_window = false;
    auto* top = &o;
    for (auto* x = &o; x; x = x->Parent()) {
        in_window |= x->box != nullptr;
        top = x;
    }
    return in_window && top->IsActive();
}
SceneObject* SceneObject::AddChild(std::shared_ptr<SceneObject> child, Keep keep) {
    SceneObject* c = child.get();
    if (!c) return nullptr;
    // Calculate the new transform without the child's own scale: if that scale is 0 at the moment, the rotation would
    // otherwise be lost.
    if (keep == Keep::World) {
        const Affine turned = Affine::Of(c->position_, c->turn_, {1, 1, 1});
        const Affine local = InvertibleWorld().Back(c->parent_ ? c->parent_->InvertibleWorld() * turned : turned);
        const Vec3 size = local.Scale();
        c->position_ = local.at;
        c->turn_ = local.Turn();
        c->scale_ = {c->scale_.x * size.x, c->scale_.y * size.y, c->scale_.z * size.z};
    }
    if (c->parent_) {
        auto* old = std::exchange(c->parent_, nullptr);
        std::erase(old->children_, child);
        old->ChildrenChanged();
    }
    c->parent_ = this;
    children_.push_back(std::move(child));
    if (keep == Keep::Nothing) {
        c->position_ = c->turn_ = {};
        c->scale_ = {1, 1, 1};
    }
    if (c->layer_ != layer_ && InLiveWindow(*this)) c->SetLayer(layer_);
    for (auto& b : c->behaviours_) b->OnNewParent(keep);
    c->Moved();
    ChildrenChanged();
    c->Refresh(active_);
    return c;
}
std::shared_ptr<SceneObject> SceneObject::Detach() {
    auto self = Share(this);
    Refresh(false);  // Must happen before the removal, so that OnDisabled still finds the parents.
    if (parent_) {
        auto* old = std::exchange(parent_, nullptr);
        std::erase(old->children_, self);
        old->ChildrenChanged();
        Moved();
    }
    return self;
}
std::size_t SceneObject::SiblingIndex() const {
    auto& all = parent_->children_;
    return static_cast<std::size_t>(std::find_if(all.begin(), all.end(), [&](auto& o) { return o.get() == this; }) -
                                    all.begin());
}
void SceneObject::SetSiblingIndex(std::ptrdiff_t index) {
    auto& all = parent_->children_;
    auto self = Share(this);
    std::erase(all, self);
    all.insert(all.begin() + std::clamp<std::ptrdiff_t>(index, 0, std::ssize(all)), std::move(self));
    parent_->ChildrenChanged();
}
SceneObject* SceneObject::Find(std::string_view path) {
    if (path.starts_with('#')) {
        for (auto& c : children_) {
            if (c->name == path) return c.get();
            if (auto* found = c->Find(path)) return found;
        }
        return nullptr;
    }
    SceneObject* o = this;
    while (o && !path.empty()) {
        const auto part = path.substr(0, path.find('/'));
        path.remove_prefix(std::min(path.size(), part.size() + 1));
        auto i = std::find_if(o->children_.begin(), o->children_.end(), [&](auto& c) { return c->name == part; });
        o = i == o->children_.end() ? nullptr : i->get();
    }
    return o;
}
void SceneObject::Destroy() {
    if (Gone()) return;
    auto self = Detach();
    Each([](SceneObject& o) {
        for (const auto& b : std::vector(o.behaviours_))
            if (std::exchange(b->created_, false)) Guarded(*b, [&] { b->OnDestroyed(); });
    });
    Each([](SceneObject& o) {
        for (auto& b : o.behaviours_) b->Retire();
        o.Retire();
    });
}

void SceneObject::SetActive(bool on) {
    if (on_ == on) return;
    on_ = on;
    if (parent_) parent_->ChildrenChanged();
    Refresh(parent_ && parent_->active_);
}
void SceneObject::Refresh(bool parent_active) {
    const bool now = parent_active && on_;
    if (active_ == now) return;
    active_ = now;
    // OnEnabled and OnDisabled may add, remove or switch anything, even this object. So search again after each call.
    const auto next = [&] { return std::ranges::find(behaviours_, !now, [](auto& b) { return b->enabled_; }); };
    for (auto b = next(); active_ == now && b != behaviours_.end(); b = next()) now ? Enable(**b) : Disable(**b);
    for (const auto& c : std::vector(children_))
        if (active_ == now && c->parent_ == this) c->Refresh(now);
}
void SceneObject::Enable(Behaviour& behaviour) {
    const auto b = Share(&behaviour);
    if (!std::exchange(b->created_, true)) b->AsCreated([&] { Guarded(*b, [&] { b->OnCreated(); }); });
    if (!active_) return b->StopRoutines();  // OnCreated may have deactivated the object.
    if (b->enabled_ || b->Gone()) return;
    b->enabled_ = true;
    Scene::Enlist(*b);
    Guarded(*b, [&] { b->OnEnabled(); });
}
void SceneObject::Disable(Behaviour& behaviour) {
    const auto b = Share(&behaviour);
    if (std::exchange(b->enabled_, false)) Guarded(*b, [&] { b->OnDisabled(); });
    b->StopRoutines();
}

void SceneObject::Attach(const std::shared_ptr<Behaviour>& b) {
    b->where_ = this;
    behaviours_.push_back(b);
    b->OnAttached();
    if (active_) Enable(*b);
}
void SceneObject::Remove(Behaviour& behaviour) {
    auto b = Share(&behaviour);
    Disable(*b);
    if (std::exchange(b->created_, false)) Guarded(*b, [&] { b->OnDestroyed(); });
    std::erase(behaviours_, b);
    b->Retire();
}

void SceneObject::SetLayer(int layer) {
    Each([&](SceneObject& o) {
        o.layer_ = layer;
        o.stale_ = false;
        o.Moved();
    });
}
void SceneObject::SetWorldPosition(const Vec3& p) { SetPosition(parent_ ? parent_->InvertibleWorld().Back(p) : p); }
// Like World(), but treats a scale of 0 as 1. So positions can be set before an object pops up from scale 0.
Affine SceneObject::InvertibleWorld() const {
    const auto some = [](float scale) { return scale == 0 ? 1 : scale; };
    const Affine local = Affine::Of(position_, turn_, {some(scale_.x), some(scale_.y), some(scale_.z)});
    return parent_ ? parent_->InvertibleWorld() * local : local;
}
const Affine& SceneObject::World() const {
    if (stale_) {
        const Affine local = Affine::Of(position_, turn_, scale_);
        world_ = parent_ ? parent_->World() * local : local;
        stale_ = false;
    }
    return world_;
}
void SceneObject::Moved() {
    if (stale_) return;
    stale_ = true;
    for (auto& b : behaviours_) b->OnMoved();
    for (auto& c : children_) c->Moved();
}
void SceneObject::ChildrenChanged() {
    for (auto& b : behaviours_) b->OnChildrenChanged();
    for (auto* o = this; o; o = o->parent_)
        for (auto& b : o->behaviours_) b->OnDescendantsChanged();
}
