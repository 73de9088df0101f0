// ECSEntity: a bag of components, one for each key. An entity is a component, so entities nest.
// It owns its components; everybody else holds Handles, and asking for one anew costs a few nanoseconds.
// Assembly code registers in a fixed order: a component finds in its OnRegisterEntity those registered before it.
// A component that is also an IECSSystem is run once a frame for as long as it is registered.
#pragma once
#include "core/record.h"
#include "engine/base/signal.h"

using ComponentKey = std::int32_t;  // differs from run to run: saves know components by their class names

class ECSEntity;

class IECSComponent : public Object {
public:
    virtual ComponentKey Guid() const = 0;
    virtual void OnRegisterEntity(ECSEntity&) {}
    virtual void OnUnRegisterEntity(ECSEntity&) {}
    ECSEntity* Entity() const;  // whose component it is now, or none

private:
    friend class ECSEntity;
    Handle<ECSEntity> entity_;
};

class IECSSystem {
public:
    virtual ~IECSSystem() = default;
    virtual bool IsExecuteable() const = 0;  // asked each frame
    virtual void Execute() = 0;
    virtual const Object* GetDependency() const { return nullptr; }  // the board that it works for
};

namespace detail {
inline ComponentKey next_key = INT32_MIN;
}

// class Life : public Component<Life>                 has a key of its own
// class StorageLife : public Life                     takes the place of a Life
// class FogLife : public Component<FogLife, Life>     is a Life with a key of its own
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
    // A key that is taken stays as it is, and the newcomer is dropped: then the answer is none.
    template <class T>
    T* RegisterComponent(std::shared_ptr<T> c) {
        T* t = c.get();
        return Store(std::move(c)) ? t : nullptr;
    }
    template <class T, class... A>
    T* Add(A&&... a) {
        return RegisterComponent(New<T>(std::forward<A>(a)...));
    }

    // Several of one class, in the order added. A key is used for one component or for a collection, never for both.
    template <class T>
    T* AddToCollection(std::shared_ptr<T> c) {
        T* t = c.get();
        StoreInCollection(std::move(c));
        return t;
    }

    void UnRegisterComponent(IECSComponent& component);  // also out of a collection
    template <class T>
    void Remove() {
        if (auto c = GetComponent<T>()) UnRegisterComponent(*c);
    }

    // None also where the key holds a collection.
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
    // Every single component that is a T, whatever its key.
    template <class T>
    std::vector<Handle<T>> GetComponentsBy() const {
        std::vector<Handle<T>> all;
        for (auto& part : parts_)
            if (auto* t = dynamic_cast<T*>(part.one.get())) all.push_back(t);
        return all;
    }

    // Takes `item` apart, the last registered part first and each before what holds it, then removes it from `parent`.
    // Members of collections stay where they are and are not told, but their listeners, tweens and frames end.
    static void UnregisterRecursive(IECSComponent& item, ECSEntity* parent);

    // The components that saves know (see InRecords), as the member "ComponentsCache". A saved entity calls it last in
    // its own Describe; when read, they are registered in the order in which they stand there.
    void DescribeComponents(Members& m);

protected:
    virtual void RegisterComponentDeserializedInternal(IECSComponent& component);
    virtual void WriteComponent(Members& m, IECSSerializeable& component) { component.Describe(m); }

private:
    struct Part {
        ComponentKey key;
        std::shared_ptr<IECSComponent> one;
        std::shared_ptr<std::vector<std::shared_ptr<IECSComponent>>> collection;  // in place of one
    };
    bool Store(std::shared_ptr<IECSComponent> c);
    void StoreInCollection(std::shared_ptr<IECSComponent> c);
    void Welcome(IECSComponent& c);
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
    std::vector<Part> parts_;                    // in the order in which they came
    mutable std::uint8_t last_places_[16] = {};  // where keys were found last; may be out of date
};
inline ECSEntity* IECSComponent::Entity() const { return entity_.Get(); }

// Marks an entity with a rule of which things to pass over.
template <class T>
class IgnoreComponent : public Component<IgnoreComponent<T>> {
public:
    virtual bool CanIgnore(const T& item) const = 0;
};
