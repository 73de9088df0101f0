// ECSEntity: a bag of components, one for each key. An entity is a component, so entities nest.
#pragma once
#include "engine/base/ordered_map.h"
#include "engine/base/signal.h"

using ComponentKey = std::int32_t;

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

namespace detail { inline ComponentKey next_key = INT32_MIN; }

// class Life : public Component<Life>                 has a key of its own
// class StorageLife : public Life                     takes the place of a Life
// class FogLife : public Component<FogLife, Life>     is a Life with a key of its own
template <class Self, class Base = IECSComponent>
class Component : public Base {
public:
    using Base::Base;
    using Keyed = Self;
    static ComponentKey ComponentGuid() { static const ComponentKey key = ++detail::next_key; return key; }
    ComponentKey Guid() const override { return ComponentGuid(); }
};

class ECSEntity : public IECSComponent {
public:
    ~ECSEntity() override = default;

    // A key that is taken stays as it is, and the newcomer is dropped: then the answer is none.
    template <class T>
    T* RegisterComponent(std::shared_ptr<T> c) {
        const ComponentKey key = c->Guid();
        if (Find(key)) return nullptr;
        T* t = c.get();
        parts_.emplace(key, std::shared_ptr<IECSComponent>(std::move(c)));
        t->entity_ = this;
        t->OnRegisterEntity(*this);
        return t;
    }
    template <class T, class... A>
    T* Add(A&&... a) { return RegisterComponent(New<T>(std::forward<A>(a)...)); }

    void UnRegisterComponent(ComponentKey key) {
        auto i = parts_.find(key);
        if (i == parts_.end()) return;
        auto c = std::move(i->second);
        parts_.erase(i);
        c->OnUnRegisterEntity(*this);
        c->entity_ = nullptr;
    }
    template <class T> void Remove() { UnRegisterComponent(T::ComponentGuid()); }

    template <class T>
    Handle<T> GetComponent() const {
        auto* c = Find(T::ComponentGuid());
        if constexpr (std::is_same_v<T, typename T::Keyed>) return static_cast<T*>(c);
        else return dynamic_cast<T*>(c);
    }
    template <class T>
    std::vector<Handle<T>> GetComponentsBy() const {
        std::vector<Handle<T>> all;
        for (auto& [k, c] : parts_) if (auto* t = dynamic_cast<T*>(c.get())) all.push_back(t);
        return all;
    }

private:
    IECSComponent* Find(ComponentKey key) const {
        auto i = parts_.find(key);
        return i == parts_.end() ? nullptr : i->second.get();
    }
    OrderedMap<ComponentKey, std::shared_ptr<IECSComponent>> parts_;
};
inline ECSEntity* IECSComponent::Entity() const { return entity_.Get(); }
