// Tints the whole board: warm light from the upper left corner, cool shade from the lower right one. Add it to a child
// of the camera's object, so that it moves with the view. Both colours are in one mesh that always fills the visible
// area, because filling the screen twice would take longer than drawing all pieces.
#pragma once
#include "engine/draw/renderers.h"

class BoardLight : public Behaviour {
public:
    explicit BoardLight(Handle<Camera> camera = {}) : camera_(camera) {}
    void OnCreated() override;
    void LateUpdate() override;

private:
    Handle<Camera> camera_;
    Vec2 sight_;  // Size of the visible area, in world units.
};
