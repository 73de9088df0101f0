// A pool of copies of one template. What is bound during one use ends when the object is given back.
#pragma once
#include "engine/scene/scene.h"

class Pool {
public:
    explicit Pool(std::function<std::shared_ptr<SceneObject>()> copy) : copy_(std::move(copy)) {}
    std::shared_ptr<SceneObject> Take();  // outside the scene; the last one given back comes first
    void Return(SceneObject& o);          // refuses what it did not hand out

private:
    std::function<std::shared_ptr<SceneObject>()> copy_;
    std::vector<std::shared_ptr<SceneObject>> idle_, out_;
};
