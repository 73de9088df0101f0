// Steps that leave one scene for the next. What stays (SceneObject::stays) goes along.
#pragma once
#include "core/start_steps.h"

class SceneLoaderComponentBase : public AsyncInitComponentBase {
public:
    void Execute() override;

protected:
    virtual void Build() = 0;  // the new scene, once the old one is gone
};

class MainSceneLoaderComponent : public SceneLoaderComponentBase {
    void Build() override;
};
class ReloadSceneLoaderComponent : public SceneLoaderComponentBase {  // an empty one
    void Build() override {}
};
