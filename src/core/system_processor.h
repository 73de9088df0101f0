// Runs every registered system once a frame, in the order of registration; those added meanwhile run in the same frame.
// Entities register their systems here by themselves. A system that is gone leaves by itself.
#pragma once
#include "core/entity.h"
#include "engine/scene/scene.h"

class ECSSystemProcessor : public Behaviour {
public:
    void RegisterSystem(IECSSystem& system);
    void UnRegisterSystem(const IECSSystem& system);
    void Clear() { systems_.clear(); }  // a reload of the game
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
    // The one processor, on the object "_ECSProcessor", which outlives the scenes. Made on the first question.
    static ECSSystemProcessor& SystemProcessor();
    // Scaled time and all systems stand still for as long as anybody keeps the answer. Windows, answers from outside
    // and real time go on.
    static std::shared_ptr<void> StandStill();
};
