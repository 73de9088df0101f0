// The scene: named objects in a tree, each with a place, a render layer and behaviours that do things.
//
// An object lives once it stands below the scene's root and neither it nor anything above it is switched off. The call
// that brings it to life runs its behaviours' OnCreated (once) and OnEnabled before it returns; OnStart comes before
// the first Update. What is made, copied or taken apart outside the scene runs no hook.
// A parent owns its children; everybody else holds Handles. Destroyed objects are gone for every Handle at once.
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
struct One;
struct Handler;
}  // namespace fields

enum class Keep { World, Local, Nothing };  // what of its place an object keeps under a new parent

class SceneObject : public Object {
public:
    explicit SceneObject(std::string name = {}) : name(std::move(name)) {}
    std::string name;
    bool stays = false;  // directly below the root: lives on when the scene is left

    // The tree.
    SceneObject* Parent() const { return parent_; }
    const std::vector<std::shared_ptr<SceneObject>>& Children() const { return children_; }
    // From wherever it was; none, as a broken template gives, stays none.
    SceneObject* AddChild(std::shared_ptr<SceneObject> child, Keep keep = Keep::Local);
    SceneObject* AddChild(std::string name);  // a new, empty one
    void SetParent(SceneObject& parent, Keep keep) { parent.AddChild(Share(this), keep); }
    std::shared_ptr<SceneObject> Detach();     // out of the tree; the caller owns it
    std::size_t Sibling() const;               // its place among its parent's children
    void SetSibling(std::ptrdiff_t index);     // below 0: first; beyond the last: last
    SceneObject* Find(std::string_view path);  // "panel/title", or "#title" anywhere below; also what is switched off
    void Destroy();                            // gone for every Handle now, freed after the frame

    // On and off.
    bool IsOn() const { return on_; }          // its own switch
    bool IsActive() const { return active_; }  // on, below active parents, in the scene
    void SetActive(bool on);

    // Its place in its parent, and which cameras see it.
    const Vec3& Position() const { return position_; }
    const Vec3& Turn() const { return turn_; }  // degrees: about z first, then x, then y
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
    const Affine& World() const;  // worked out on the first question after a change
    Vec3 WorldPosition() const { return World().at; }
    void SetWorldPosition(const Vec3& p);
    int Layer() const { return layer_; }  // 0 to 31; who joins a live window takes its layer
    void SetLayer(int layer);             // with all below

    // Behaviours. Look-ups answer none where there is no such part; a base class finds what derives from it.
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
    T* GetAbove() const;  // here or in the nearest parent
    template <class T>
    T* GetBelow(bool switched_off_too = false) const;  // here or below, parents first
    template <class T>
    std::vector<T*> AllBelow(bool switched_off_too = false) const;
    template <class F>
    void Each(F&& f) {  // itself and all below, parents first; `f` may take parts away
        f(*this);
        for (const auto& c : std::vector(children_))
            if (c->parent_ == this) c->Each(f);
    }

    Box* box = nullptr;             // its rectangle, when it has one
    SortingGroup* group = nullptr;  // an active one on this very object

private:
    friend class Scene;
    void Refresh(bool above);  // brings hooks in line with the switches
    void Wake(Behaviour& b);
    static void Rest(Behaviour& b);
    void Moved();
    Affine Whole() const;
    void ChildrenChanged();

    SceneObject* parent_ = nullptr;
    std::vector<std::shared_ptr<SceneObject>> children_;
    std::vector<std::shared_ptr<Behaviour>> behaviours_;
    bool on_ = true, active_ = false;
    Vec3 position_, turn_, scale_{1, 1, 1};
    int layer_ = 0;
    mutable Affine world_;
    mutable bool stale_ = true;  // then all below is stale too
};

class Behaviour : public Object {
public:
    virtual void OnAttached() {}  // as soon as it stands on its object, active or not
    virtual void OnCreated() {}   // once, before its first OnEnabled
    virtual void OnEnabled() {}
    virtual void OnStart() {}                             // once, before its first Update
    virtual void Update() { updates_ = false; }           // each frame; who doesn't override it is asked only once
    virtual void LateUpdate() { late_updates_ = false; }  // each frame, after all routines and tweens; the same
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}
    virtual void OnTaken() {}     // from its pool, before it stands anywhere; for a new one before OnCreated
    virtual void OnReturned() {}  // to its pool, while it still stands where it stood
    virtual void OnMoved() {}     // its place, render layer or parent changed; told once until World() is asked for
    virtual void OnNewParent(Keep) {}    // its object was put below another, with that kept of its place
    virtual void OnChildrenChanged() {}  // children of its object came, went, changed places, or were switched
    virtual void OnReordered() {}        // the same anywhere below

    SceneObject* Where() const { return where_; }

    Started StartRoutine(Routine r);  // its first step runs before this returns
    static void StopRoutine(const Started& t) {
        if (t) t->Stop();
    }
    void StopRoutines();

    // For templates.
    virtual void OnRead() {}         // on the template itself, once its fields are set; throws what is wrong with them
    virtual void OnFieldsMoved() {}  // a clip changed listed fields
    struct Wire {
        const fields::One* field;  // a Signal of this
        Handle<Behaviour> target;
        const fields::Handler* handler;
        std::shared_ptr<const Json> value;
    };
    std::vector<Wire> wires;  // what the template connected

private:
    friend class SceneObject;
    friend class Scene;
    SceneObject* where_ = nullptr;
    bool created_ = false, started_ = false, enabled_ = false;
    bool updates_ = true, late_updates_ = true, listed_ = false;
};

// The root of all that lives.
class Scene {
public:
    static SceneObject& Root();
    static SceneObject* Add(std::shared_ptr<SceneObject> o, Keep keep = Keep::Local) {
        return Root().AddChild(std::move(o), keep);
    }
    static SceneObject* Add(std::string name) { return Root().AddChild(std::move(name)); }
    static void Leave();     // destroys what doesn't stay; the next scene is built after it
    static Signal<> OnLeft;  // once they are gone
    static void Clear();     // destroys everything; for tests and the end of the program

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
