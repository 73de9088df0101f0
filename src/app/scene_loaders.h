// Steps that replace the current scene by another one. Objects with SceneObject::stays are kept.
#pragma once
#include "core/start_steps.h"
#include "engine/draw/sprites.h"
#include "engine/scene/scene_load.h"

class SceneLoaderComponentBase : public AsyncInitComponentBase {
public:
    void Execute() override;
    float Progress() const override;

protected:
    // Tasks that load what the new scene needs, while the old one is still shown.
    virtual std::vector<Later<>> Needs() { return {}; }
    virtual void Build() = 0;  // Creates the new scene. Called when the old one is gone.

private:
    Handle<SceneLoad> load_;
};

class MainSceneLoaderComponent : public SceneLoaderComponentBase {
public:
    float Weight() const override { return 30; }

private:
    std::vector<Later<>> Needs() override;  // Tasks that load the pictures of all pieces that will be on the board.
    void Build() override;
    std::vector<std::shared_ptr<const Sprite>> sprites_;
};
// Loads an empty scene, between the old board and the new one.
class ReloadSceneLoaderComponent : public SceneLoaderComponentBase {
public:
    void Execute() override;  // Removes the board before its views are destroyed.

private:
    void Build() override {}
};
