// Runs the start-up steps of the game (start_graph.h), and saves when the game is paused or closed. Created once; stays
// when the scene changes.
#pragma once
#include "engine/scene/scene.h"

class ApplicationInitializer : public Behaviour {
public:
    static ApplicationInitializer& Launch();  // Creates the only instance, on an object of its own.

    void OnStart() override;
    void OnApplicationPause(bool paused);
    void OnApplicationQuit();

private:
    Routine HideDeviceSplash();
    Routine Init();
    // Set while the game is paused, to stop game time: on desktops, the game still runs frames in the background.
    std::shared_ptr<void> stopped_time_;
};
