// ECSEntity: an object that consists of components, each found by its class: `piece.GetComponent<LifeComponent>()`. An
// entity is a component itself, so entities can be nested. An entity owns its components. Other code holds Handles, or
// calls GetComponent() each time, which takes only a few nanoseconds.
// The order of registration matters: in OnRegisterEntity(), a component finds only those that were registered before
// it. A component that is also an IECSSystem is executed once per frame while it is registered.
#pragma once
#include "core/record.h"
#include "engine/base/signal.h"

// Identifies a class of components. Differs from run to run, so saves use class names instead.
using ComponentKey = std::int32_t;

class ECSEntity;

class IECSComponent : public Object {
public:
    virtual ComponentKey Guid() const = 0;
    virtual void OnRegisterEntity(ECSEntity&) {}
    virtual void OnUnRegisterEntity(ECSEntity&) {}
    ECSEntity* Entity() const;  // The entity that owns this component. Null if there is none.

private:
    friend class ECSEntity;
    Handle<ECSEntity> entity_;
};

class IECSSystem {
public:
    virtual ~IECSSystem() = default;
    virtual bool IsExecuteable() const = 0;  // Checked once per frame. If false, Execute() isn't called.
    virtual void Execute() = 0;
    // The board that the system works for. Not used so far.
    virtual const Object* GetDependency() const { return nullptr; }
};

namespace detail {
inline ComponentKey next_key = INT32_MIN;
}

// Base class of components:
//   class Life : public Component<Life>                 Has a key of its own.
//   class StorageLife : public Life                     Uses the key of Life, so it takes the place of a Life.
//   class FogLife : public Component<FogLife, Life>     Is a Life, but has a key of its own.
template <class Self, class Base = IECSComponent>
class Component : public Base {
public:
    using Base::Base;
    using Keyed = Self;
    static ComponentKey ComponentGuid() {
        static const ComponentKey key = ++detail::next_key;
        return key;
    }
    ComponentKey Guid() const override { return ComponentGuid(); }
};

class ECSEntity : public IECSComponent {
public:
    // Adds a component. If the entity already has a component with the same key, drops the new one and returns null.
    template <class T>
    T* RegisterComponent(std::shared_ptr<T> c) {
        T* t = c.get();
        return Store(std::move(c)) ? t : nullptr;
    }
    template <class T, class... A>
    T* Add(A&&... a) {
        return RegisterComponent(New<T>(std::forward<A>(a)...));
    }

    // Adds a component to the collection of its class, which can have several members. GetCollection() returns them in
    // the order in which they were added. Throws if the entity already has a component with the same key that isn't in
    // a collection.
    template <class T>
    T* AddToCollection(std::shared_ptr<T> c) {
        T* t = c.get();
        StoreInCollection(std::move(c));
        return t;
    }

    void UnRegisterComponent(IECSComponent& component);  // Also works for a component in a collection.
    template <class T>
    void Remove() {
        if (auto c = GetComponent<T>()) UnRegisterComponent(*c);
    }

    // Null if there is no such component, or if it was added with AddToCollection().
    template <class T>
    Handle<T> GetComponent() const {
        const Part* part = FindPart(T::ComponentGuid());
        auto* c = part ? part->one.get() : nullptr;
        if constexpr (std::is_same_v<T, typename T::Keyed>) return static_cast<T*>(c);
        else return dynamic_cast<T*>(c);
    }
    template <class T>
    std::vector<Handle<T>> GetCollection() const {
        std::vector<Handle<T>> all;
        const Part* part = FindPart(T::ComponentGuid());
        if (part && part->collection)
            for (auto& c : *part->collection)
                if (auto* t = dynamic_cast<T*>(c.get())) all.push_back(t);
        return all;
    }
    // All components that are a T, whatever their keys, except for those in collections.
    template <class T>
    std::vector<Handle<T>> GetComponentsBy() const {
        std::vector<Handle<T>> all;
        for (auto& part : parts_)
            if (auto* t = dynamic_cast<T*>(part.one.get())) all.push_back(t);
        return all;
    }

    // Unregisters all components inside `item`, the last registered first, then `item` itself from `parent` (unless
    // `parent` is null).
    // Components in collections stay there and get no call of OnUnRegisterEntity(), but all Handles to them become
    // null, and their callbacks don't run any more (Object::Retire).
    static void UnregisterRecursive(IECSComponent& item, ECSEntity* parent);

    // Reads or writes the components that can be saved (see InRecords), as the member "ComponentsCache". A saved entity
    // calls this at the end of its own Describe(). Once all are read, they are registered in the order of the file. So
    // in OnRegisterEntity(), they also find components that are registered after them.
    void DescribeComponents(Members& m);

protected:
    virtual void RegisterComponentDeserializedInternal(IECSComponent& component);
    virtual void WriteComponent(Members& m, IECSSerializeable& component) { component.Describe(m); }

private:
    struct Part {
        ComponentKey key;
        std::shared_ptr<IECSComponent> one;
        // Used instead of `one` after AddToCollection().
        std::shared_ptr<std::vector<std::shared_ptr<IECSComponent>>> collection;
    };
    bool Store(std::shared_ptr<IECSComponent> c);
    void StoreInCollection(std::shared_ptr<IECSComponent> c);
    void Attach(IECSComponent& c);
    const Part* FindPart(ComponentKey key) const {
        auto& place = last_places_[key & 15];
        if (place < parts_.size() && parts_[place].key == key) return &parts_[place];
        for (std::size_t i = 0; i < parts_.size(); ++i)
            if (parts_[i].key == key) {
                place = static_cast<std::uint8_t>(i);
                return &parts_[i];
            }
        return nullptr;
    }
    std::vector<Part> parts_;  // In the order of registration.
    // Cache of FindPart(): where a key was found last. May be outdated.
    mutable std::uint8_t last_places_[16] = {};
};
inline ECSEntity* IECSComponent::Entity() const { return entity_.Get(); }

// Base class of components that decide which items their entity ignores. Not used so far.
template <class T>
class IgnoreComponent : public Component<IgnoreComponent<T>> {
public:
    virtual bool CanIgnore(const T& item) const = 0;
};
