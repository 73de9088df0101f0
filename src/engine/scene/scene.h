// The scene: a tree of named objects. Each object has a transform, a render layer and behaviours.
//
// An object is active if it is in the scene, and neither the object nor any of its parents is switched off. The call
// that activates an object runs OnCreated (only once) and OnEnabled of its behaviours before it returns; OnStart
// follows before the first Update. Objects outside the scene get none of these calls.
// A parent owns its children; everything else refers to them by Handle. Handles to a destroyed object become null at
// once.
#pragma once
#include <string>
#include <vector>
#include "engine/base/geometry.h"
#include "engine/base/json_fwd.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"

class Box;
class SortingGroup;
namespace fields {
struct FieldInfo;
struct Handler;
}  // namespace fields

// Which transform an object keeps when it gets a new parent: the one in the world (World), the one relative to the
// parent (Local), or none (Nothing). With Nothing, the transform is reset.
enum class Keep { World, Local, Nothing };

class SceneObject : public Object {
public:
    explicit SceneObject(std::string name = {}) : name(std::move(name)) {}
    std::string name;
    bool stays = false;  // If true, Scene::Leave() doesn't destroy the object. Only for children of the root.

    // Parent and children.
    SceneObject* Parent() const { return parent_; }
    const std::vector<std::shared_ptr<SceneObject>>& Children() const { return children_; }
    // Moves `child` here from its old parent, if any. Returns null if `child` is null, as after copying an invalid
    // template.
    SceneObject* AddChild(std::shared_ptr<SceneObject> child, Keep keep = Keep::Local);
    SceneObject* AddChild(std::string name);  // Adds a new, empty object.
    void SetParent(SceneObject& parent, Keep keep) { parent.AddChild(Share(this), keep); }
    std::shared_ptr<SceneObject> Detach();  // Takes the object out of the tree. The caller becomes its owner.
    std::size_t SiblingIndex() const;       // Index among the parent's children.
    // An index below 0 means the first place. An index that is too large means the last place.
    void SetSiblingIndex(std::ptrdiff_t index);
    // Finds an object by its path, such as "panel/title", or among all descendants by a name that begins with "#", such
    // as "#title". Also finds objects that are switched off. Returns null if there is no such object.
    SceneObject* Find(std::string_view path);
    void Destroy();  // Handles to the object become null now; its memory is freed after the frame.

    // Switching the object on and off.
    bool IsOn() const { return on_; }  // The object's own switch, even if a parent is off.
    // True if the object is in the scene, and the object and all its parents are switched on.
    bool IsActive() const { return active_; }
    void SetActive(bool on);

    // Transform relative to the parent, and render layer.
    const Vec3& Position() const { return position_; }
    const Vec3& Turn() const { return turn_; }  // In degrees. Rotates about z, then x, then y.
    const Vec3& Scale() const { return scale_; }
    void SetPosition(const Vec3& p) {
        position_ = p;
        Moved();
    }
    void SetTurn(const Vec3& degrees) {
        turn_ = degrees;
        Moved();
    }
    void SetScale(const Vec3& s) {
        scale_ = s;
        Moved();
    }
    const Affine& World() const;  // The object's transform in the world. Calculated when needed.
    Vec3 WorldPosition() const { return World().at; }
    void SetWorldPosition(const Vec3& p);
    // The render layer, 0 to 31. A camera draws only the layers in its `mask`. If an object is added to a window (in
    // the scene, below an object with a Box), it takes the layer of its new parent, so that the same camera draws both.
    int Layer() const { return layer_; }
    void SetLayer(int layer);  // Also sets the layer of all descendants.

    // The object's behaviours. Get, GetAbove and GetBelow return null if they find no behaviour of the class `T`. `T`
    // may be a base class.
    template <class T, class... A>
    T* Add(A&&... a) {
        const auto b = New<T>(std::forward<A>(a)...);
        Attach(b);
        return b.get();
    }
    void Attach(const std::shared_ptr<Behaviour>& b);
    void Remove(Behaviour& b);
    const std::vector<std::shared_ptr<Behaviour>>& Behaviours() const { return behaviours_; }
    template <class T>
    T* Get() const;
    template <class T>
    T* GetOrAdd() {
        if (T* t = Get<T>()) return t;
        return Add<T>();
    }
    template <class T>
    T* GetAbove() const;  // Searches this object, then its parents.
    // GetBelow and AllBelow search this object, then its descendants. By default, they skip children that are switched
    // off, with everything below these.
    template <class T>
    T* GetBelow(bool switched_off_too = false) const;
    template <class T>
    std::vector<T*> AllBelow(bool switched_off_too = false) const;
    // Calls `f` for this object and all its descendants, parents first. `f` may remove objects.
    template <class F>
    void Each(F&& f) {
        f(*this);
        for (const auto& c : std::vector(children_))
            if (c->parent_ == this) c->Each(f);
    }

    Box* box = nullptr;             // Null if the object has no Box.
    SortingGroup* group = nullptr;  // Null if the object has no active SortingGroup.

private:
    friend class Scene;
    // Sets `active_` of this object and its descendants, and enables or disables their behaviours.
    void Refresh(bool parent_active);
    void Enable(Behaviour& b);
    static void Disable(Behaviour& b);
    void Moved();
    Affine InvertibleWorld() const;
    void ChildrenChanged();

    SceneObject* parent_ = nullptr;
    std::vector<std::shared_ptr<SceneObject>> children_;
    std::vector<std::shared_ptr<Behaviour>> behaviours_;
    bool on_ = true, active_ = false;
    Vec3 position_, turn_, scale_{1, 1, 1};
    int layer_ = 0;
    mutable Affine world_;
    mutable bool stale_ = true;  // True if `world_` is outdated. Then it is outdated in all descendants, too.
};

class Behaviour : public Object {
public:
    virtual void OnAttached() {}  // Called as soon as the behaviour is added to an object, active or not.
    virtual void OnCreated() {}   // Called once, before the first OnEnabled.
    virtual void OnEnabled() {}
    virtual void OnStart() {}                    // Called once, before the first Update.
    virtual void Update() { updates_ = false; }  // Called once per frame, if overridden.
    // Called once per frame after routines and tweens, if overridden.
    virtual void LateUpdate() { late_updates_ = false; }
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}
    // Called by Pool::Take(), before the object is in the scene. For a new object, OnCreated follows later.
    virtual void OnTaken() {}
    virtual void OnReturned() {}  // Called by Pool::Return(), while the object still has its parent.
    // The object's transform in the world, its layer or its parent has changed. Further movements are reported only
    // after a call of World().
    virtual void OnMoved() {}
    virtual void OnNewParent(Keep) {}    // Called by AddChild() for the added object, not for its children.
    virtual void OnChildrenChanged() {}  // Children of the object were added, removed, reordered or switched.
    // Children were added, removed, reordered or switched in the object or in one of its descendants.
    virtual void OnDescendantsChanged() {}

    // The object that this behaviour belongs to.
    SceneObject* Owner() const { return where_; }

    Started StartRoutine(Routine r);  // Runs `r` up to its first wait before returning.
    static void StopRoutine(const Started& t) {
        if (t) t->Stop();
    }
    void StopRoutines();

    // Called on a template after its fields were read from JSON, but not on the template's copies. Must throw an
    // exception if the fields are invalid.
    virtual void OnRead() {}
    virtual void OnFieldsAnimated() {}  // An animation clip changed fields of this behaviour.
    struct Wire {
        const fields::FieldInfo* field;  // A Signal of this behaviour.
        Handle<Behaviour> target;
        const fields::Handler* handler;
        std::shared_ptr<const Json> value;
    };
    // Connections from this behaviour's Signals that the template describes. Templates::Copy makes the same connections
    // in the copy.
    std::vector<Wire> wires;

private:
    friend class SceneObject;
    friend class Scene;
    SceneObject* where_ = nullptr;
    bool created_ = false, started_ = false, enabled_ = false;
    bool updates_ = true, late_updates_ = true, listed_ = false;
};

// The current scene: owns all objects below its root.
class Scene {
public:
    static SceneObject& Root();
    static SceneObject* Add(std::shared_ptr<SceneObject> o, Keep keep = Keep::Local) {
        return Root().AddChild(std::move(o), keep);
    }
    static SceneObject* Add(std::string name) { return Root().AddChild(std::move(name)); }
    static void Leave();     // Destroys all objects without `stays`. Call before building the next scene.
    static Signal<> OnLeft;  // Raised at the end of Leave().
    static void Clear();     // Destroys all objects. For tests and the end of the program.

private:
    friend class SceneObject;
    friend struct Frame;
    static void Enlist(Behaviour& b);
    static void Update();
    static void LateUpdate();
};

template <class T>
T* SceneObject::Get() const {
    for (auto& b : behaviours_)
        if (auto* t = dynamic_cast<T*>(b.get())) return t;
    return nullptr;
}
template <class T>
T* SceneObject::GetAbove() const {
    for (auto* o = this; o; o = o->parent_)
        if (T* t = o->Get<T>()) return t;
    return nullptr;
}
template <class T>
T* SceneObject::GetBelow(bool switched_off_too) const {
    if (T* t = Get<T>()) return t;
    for (auto& c : children_)
        if (switched_off_too || c->on_)
            if (T* t = c->GetBelow<T>(switched_off_too)) return t;
    return nullptr;
}
template <class T>
std::vector<T*> SceneObject::AllBelow(bool switched_off_too) const {
    std::vector<T*> all;
    const auto add = [&](const auto& self, const SceneObject& o) -> void {
        for (auto& b : o.behaviours_)
            if (auto* t = dynamic_cast<T*>(b.get())) all.push_back(t);
        for (auto& c : o.children_)
            if (switched_off_too || c->on_) self(self, *c);
    };
    add(add, *this);
    return all;
}
