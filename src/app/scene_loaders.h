// Steps that leave one scene for the next. What stays (SceneObject::stays) goes along.
#pragma once
#include "core/start_steps.h"
#include "engine/draw/sprites.h"
#include "engine/scene/scene_load.h"

class SceneLoaderComponentBase : public AsyncInitComponentBase {
public:
    void Execute() override;
    float Progress() const override;

protected:
    virtual std::vector<Later<>> Needs() { return {}; }
    virtual void Build() = 0;  // the new scene, once the old one is gone

private:
    Handle<SceneLoad> load_;
};

class MainSceneLoaderComponent : public SceneLoaderComponentBase {
public:
    float Weight() const override { return 30; }

private:
    std::vector<Later<>> Needs() override;  // the looks of all pieces that will stand on the board
    void Build() override;
    std::vector<std::shared_ptr<const Sprite>> looks_;
};
class ReloadSceneLoaderComponent : public SceneLoaderComponentBase {  // an empty one
public:
    void Execute() override;  // takes the board apart before all that is drawn of it goes

private:
    void Build() override {}
};
