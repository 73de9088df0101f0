// The game from its start to its end. It is made once and outlives all scenes: builds the graph of start-up steps, runs
// it, and saves when the game is paused or left.
#pragma once
#include "engine/scene/scene.h"

class ApplicationInitializer : public Behaviour {
public:
    static ApplicationInitializer& Launch();  // on an object of its own, in the scene

    void OnStart() override;
    void OnApplicationPause(bool paused);
    void OnApplicationQuit();

private:
    Routine HideDeviceSplash();
    Routine Init();
    std::shared_ptr<void> stillness_;  // a desktop has frames also while nobody sees them
};
