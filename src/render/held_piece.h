// Animates a dragged piece. Its body is raised, enlarged and tilted, and follows the view smoothly. The frame marks the
// cell where the piece would land. After LetGo(), the body falls to the ground and squashes a little; then this
// behaviour removes itself.
#pragma once
#include "engine/base/later.h"
#include "engine/scene/scene.h"

class HeldPiece : public Behaviour {
public:
    // `swollen`: how much the piece is enlarged already; 0.1 means 10%. `by_mouse`: raises the body less, because a
    // mouse pointer doesn't hide the piece.
    void Hold(SceneObject& body, SceneObject& frame, float swollen = 0, bool by_mouse = false);
    void LayFrame(Vec2 world) { frame_at_ = world; }
    void LetGo(Later<> onGround = {});
    void Land();  // Ends the animation at once, without calling `onGround`.
    void LateUpdate() override;

private:
    Handle<SceneObject> body_, frame_;
    Vec3 body_home_, frame_home_;
    // `behind_`: how far the body lags behind the view.
    Vec2 frame_at_, was_at_, behind_;
    float raised_ = 0, swollen_ = 0;  // `raised_`: from 0 (on the ground) to 1.
    float lift_ = 0;                  // Height of the body if `raised_` is 1, in world units.
    bool held_ = false;
    double free_ = 0;  // Seconds since LetGo().
    float fell_from_ = 0;
    Later<> on_ground_;
};
