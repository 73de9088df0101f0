// Object pools, one for each template: views, effects and list entries are reused, not created and destroyed each time.
//     auto bubble = pools.Create<BubbleView>("BubbleView");    // Has no parent yet.
//     pools.Return(*bubble->Owner());
// A template is given by its name, or as an object of the scene, such as the hidden first row of a list.
#pragma once
#include <unordered_map>
#include "core/content.h"
#include "engine/scene/pool.h"

class JxPoolContainer : public Object {
public:
    // Takes an object from the pool of `model`, or creates one, and returns its behaviour T. Null if there is no such
    // template, or if its top object has no behaviour of class T.
    template <class T, class Model>
    Handle<T> Create(Model&& model) {
        SceneObject* object = Take(std::forward<Model>(model));
        return object ? object->Get<T>() : nullptr;
    }
    SceneObject* Take(std::string_view name);
    SceneObject* Take(SceneObject& model);
    // Destroys objects that don't come from a pool. Throws std::logic_error if the object was returned already.
    void Return(SceneObject& object);
    // Returns the object after `seconds`, unless it was destroyed or returned before. 0: at the end of this frame.
    void Return(SceneObject& object, double seconds);

private:
    struct ModelPool {
        Handle<SceneObject> model;
        std::unique_ptr<Pool> pool;
    };
    SceneObject* TakeFrom(Pool& pool);
    void ForgetLostModels();

    std::unordered_map<std::string, std::unique_ptr<Pool>> pools_;
    std::unordered_map<ObjectId, ModelPool> pools_by_model_;
    // The pool of each object that was ever taken, by the object's id.
    std::unordered_map<ObjectId, Pool*> pools_of_;
};
