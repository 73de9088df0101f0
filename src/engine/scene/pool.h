// A pool: reuses copies of one template. When an object returns to the pool, its callbacks and tweens end, except those
// that were created in OnCreated or OnStart: these methods run only once per object. Behaviours are notified by OnTaken
// and OnReturned. Objects that Scene::Leave() destroys needn't be returned.
#pragma once
#include <unordered_map>
#include "engine/scene/scene.h"

class Pool {
public:
    explicit Pool(std::function<std::shared_ptr<SceneObject>()> copy);
    Pool(const Pool&) = delete;
    // Reuses the object that was returned last, or makes a new copy. The object is switched on, but not in the scene
    // yet. Null if the template is invalid.
    std::shared_ptr<SceneObject> Take();
    // Takes back an object. Throws std::logic_error if `o` isn't from this pool, or was returned already.
    void Return(SceneObject& o);

private:
    std::function<std::shared_ptr<SceneObject>()> copy_;
    std::vector<std::shared_ptr<SceneObject>> idle_;
    std::unordered_map<const SceneObject*, std::shared_ptr<SceneObject>> taken_;
    Connection on_scene_left_;
};
