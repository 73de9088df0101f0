// The scene in which the game is played: puts the board together, has the windows made, and opens the game when every
// start-up step is complete.
#pragma once
#include "engine/draw/sprites.h"
#include "engine/scene/scene.h"

class MainSceneInitializer : public Behaviour {
public:
    // What was read for the board: held until its pieces show it, or its room would be given to others meanwhile.
    explicit MainSceneInitializer(std::vector<std::shared_ptr<const Sprite>> looks) : looks_(std::move(looks)) {}
    void OnStart() override;

private:
    void InitGameField();
    Routine ShowGameScene(bool reloaded);
    Routine KeepSafe();
    std::vector<std::shared_ptr<const Sprite>> looks_;
};
