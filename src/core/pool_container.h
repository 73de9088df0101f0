// Pools by template: views, effects and list entries are taken from here and given back, not made and destroyed.
//     auto bubble = pools.Create<BubbleView>("BubbleView");    // stands nowhere yet
//     pools.Return(*bubble->Where());
#pragma once
#include <unordered_map>
#include "core/content.h"
#include "engine/scene/pool.h"

class JxPoolContainer : public Object {
public:
    // None when there is no such template, or nothing of that class at its top.
    template <class T>
    Handle<T> Create(std::string_view name) {
        auto* object = Take(name);
        return object ? object->Get<T>() : nullptr;
    }
    SceneObject* Take(std::string_view name);
    void Return(SceneObject& object);                  // one that isn't from here is destroyed
    void Return(SceneObject& object, double seconds);  // later, unless it is gone by then

private:
    std::unordered_map<std::string, std::unique_ptr<Pool>> pools_;
    std::unordered_map<ObjectId, Pool*> pools_of_;  // of all that ever came from here
};
