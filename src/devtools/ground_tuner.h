// Lets developers tune how the tiles of the island are drawn: redraws the ground when `look` has changed. Destroyed
// when the player leaves the island.
#pragma once
#include "engine/scene/scene.h"
#include "render/ground.h"

class CellsMeshDebuger : public Behaviour {
public:
    static Handle<CellsMeshDebuger> Here();  // Created on the first call. Null if no island is loaded.
    GroundLook look;
    void LateUpdate() override;

private:
    GroundLook drawn_;
};
