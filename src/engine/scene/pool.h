// A pool of copies of one template. What is bound during one use ends when the object is given back, but for what
// OnCreated and OnStart bind, which run only once; its behaviours are told by OnTaken and OnReturned. Those out that
// were destroyed with their scene are forgotten.
#pragma once
#include <unordered_map>
#include "engine/scene/scene.h"

class Pool {
public:
    explicit Pool(std::function<std::shared_ptr<SceneObject>()> copy);
    Pool(const Pool&) = delete;
    std::shared_ptr<SceneObject> Take();  // switched on, outside the scene; the last one given back comes first
    void Return(SceneObject& o);          // refuses what it did not hand out, or has back already

private:
    std::function<std::shared_ptr<SceneObject>()> copy_;
    std::vector<std::shared_ptr<SceneObject>> idle_;
    std::unordered_map<const SceneObject*, std::shared_ptr<SceneObject>> out_;
    Connection left_;
};
