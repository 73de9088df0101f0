// The light over the whole board: warm from the upper left, cool towards the far corner. It fills the camera's sight,
// in one layer: filling the screen twice would cost more than all pieces.
#pragma once
#include "engine/draw/renderers.h"

class BoardLight : public Behaviour {
public:
    explicit BoardLight(Handle<Camera> camera = {}) : camera_(camera) {}
    void OnCreated() override;
    void LateUpdate() override;

private:
    Handle<Camera> camera_;
    Vec2 sight_;  // that it was made to fit, in units
};
