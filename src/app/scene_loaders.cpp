#include "app/scene_loaders.h"
#include "app/main_scene.h"
#include "engine/scene/scene.h"

void SceneLoaderComponentBase::Execute() {
    Scene::Leave();
    Tween(this).Call([this] {  // the next frame finds the old objects freed
        Build();
        Complete();
    });
}
void MainSceneLoaderComponent::Build() { Scene::Add("Main")->Add<MainSceneInitializer>(); }
