// The scene in which the game is played: puts the board together, has the windows made, and opens the game when every
// start-up step is complete.
#pragma once
#include "engine/scene/scene.h"

class MainSceneInitializer : public Behaviour {
public:
    void OnStart() override;

private:
    void InitGameField();
    Routine ShowGameScene(bool reloaded);
    Routine KeepSafe();
};
