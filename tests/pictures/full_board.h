// A board without a free cell, made from templates: 1,600 pieces, 200 of them hopping, 100 texts, sparks, some pieces
// that pulse, and all but one clearing dimmed. To look at, and to measure.
#pragma once
#include <vector>
#include "engine/draw/renderers.h"

struct FullBoard {
    static constexpr int kPieces = 1600, kHopping = 200;

    FullBoard();        // in the scene, until that is cleared; needs a device
    void StandStill();  // no hops and no sparks any more

    std::vector<SceneObject*> pieces;
};
