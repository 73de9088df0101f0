// Pools by template: views, effects and list entries are taken from here and given back, not made and destroyed.
//     auto bubble = pools.Create<BubbleView>("BubbleView");    // stands nowhere yet
//     pools.Return(*bubble->Where());
// The template has a name, or is an object of the scene, such as the hidden first row of a list.
#pragma once
#include <unordered_map>
#include "core/content.h"
#include "engine/scene/pool.h"

class JxPoolContainer : public Object {
public:
    // None when there is no such template, or nothing of that class at its top.
    template <class T, class Model>
    Handle<T> Create(Model&& model) {
        SceneObject* object = Take(std::forward<Model>(model));
        return object ? object->Get<T>() : nullptr;
    }
    SceneObject* Take(std::string_view name);
    SceneObject* Take(SceneObject& model);
    void Return(SceneObject& object);                  // one that isn't from here is destroyed
    void Return(SceneObject& object, double seconds);  // later, unless it is gone by then; 0: as the frame ends

private:
    struct ModelPool {
        Handle<SceneObject> model;
        std::unique_ptr<Pool> pool;
    };
    SceneObject* TakeFrom(Pool& pool);
    void ForgetLostModels();

    std::unordered_map<std::string, std::unique_ptr<Pool>> pools_;
    std::unordered_map<ObjectId, ModelPool> pools_by_model_;
    std::unordered_map<ObjectId, Pool*> pools_of_;  // of all that ever came from here
};
