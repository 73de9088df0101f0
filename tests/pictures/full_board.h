// A full board, made from templates without the game, for screenshots and for measuring the speed of drawing. Contains
// 1,600 pieces, of which 200 hop and some pulse, 100 texts, and sparks. Everything outside a clearing in the middle is
// dimmed.
#pragma once
#include <vector>
#include "engine/draw/renderers.h"

struct FullBoard {
    static constexpr int kPieces = 1600, kHopping = 200;

    // Adds the board to the scene. Call after Application::Open().
    FullBoard();
    void StandStill();  // Stops all hops and sparks.

    std::vector<SceneObject*> pieces;
};
