// Sets up the main scene, in which the game is played: creates the board and the windows, and shows the game when all
// start-up steps are complete.
#pragma once
#include "engine/draw/sprites.h"
#include "engine/scene/scene.h"

class MainSceneInitializer : public Behaviour {
public:
    // `sprites`: the preloaded pictures of all pieces on the board. Kept until the pieces are shown; otherwise the
    // pictures might be unloaded before that.
    explicit MainSceneInitializer(std::vector<std::shared_ptr<const Sprite>> sprites)
        : preloaded_sprites_(std::move(sprites)) {}
    void OnStart() override;

private:
    void InitGameField();
    Routine ShowGameScene(bool reloaded);
    Routine SaveRegularly();
    std::vector<std::shared_ptr<const Sprite>> preloaded_sprites_;
};
