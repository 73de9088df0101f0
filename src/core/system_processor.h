// Runs every registered system once per frame, in the order of registration. If a system adds others while it runs,
// they still run in the same frame. Entities register their systems automatically; destroyed systems are removed
// automatically.
#pragma once
#include "core/entity.h"
#include "engine/scene/scene.h"

class ECSSystemProcessor : public Behaviour {
public:
    void RegisterSystem(IECSSystem& system);
    void UnRegisterSystem(const IECSSystem& system);
    void Clear() { systems_.clear(); }  // Call when the game is reloaded.
    bool IsRegistered(const IECSSystem& system) const;
    template <class T>
    std::vector<Handle<T>> GetSystems() const {
        std::vector<Handle<T>> all;
        for (auto& s : systems_)
            if (auto* t = dynamic_cast<T*>(s.Get())) all.push_back(t);
        return all;
    }
    void Update() override;

private:
    std::vector<Handle<IECSSystem>> systems_;
};

struct ECSService {
    // The only processor. Created on first use; its object "_ECSProcessor" stays when the scene changes.
    static ECSSystemProcessor& SystemProcessor();
    // Stops scaled time and all systems until every returned pointer is released. Windows, responses from servers and
    // real time go on.
    static std::shared_ptr<void> PauseSystems();
};
