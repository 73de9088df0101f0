// Draws the ground of the island that is played anew when one changes how its tiles lie. Ends with the island.
#pragma once
#include "engine/scene/scene.h"
#include "render/ground.h"

class CellsMeshDebuger : public Behaviour {
public:
    static Handle<CellsMeshDebuger> Here();  // none without an island
    GroundLook look;
    void LateUpdate() override;

private:
    GroundLook drawn_;
};
