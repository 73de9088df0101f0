// A piece in the player's hand. Its body hangs above its place, larger and tilted, and follows softly wherever the view
// jumps; the frame lies on the cell where it would land. Let go, it falls, squashes a little, and then this part is
// gone.
#pragma once
#include "engine/base/later.h"
#include "engine/scene/scene.h"

class HeldPiece : public Behaviour {
public:
    // `swollen`: how much larger than itself it is already. A mouse hides nothing, and holds it lower.
    void Hold(SceneObject& body, SceneObject& frame, float swollen = 0, bool by_mouse = false);
    void LayFrame(Vec2 world) { frame_at_ = world; }
    void LetGo(Later<> onGround = {});
    void Land();  // at once, and nobody is told
    void LateUpdate() override;

private:
    Handle<SceneObject> body_, frame_;
    Vec3 body_home_, frame_home_;
    Vec2 frame_at_, was_at_, behind_;  // behind_: how far the body still is from where the view is
    float raised_ = 0, swollen_ = 0;   // raised_: 0 to 1,
    float lift_ = 0;                   // of so many units
    bool held_ = false;
    double free_ = 0;  // seconds since it was let go
    float fell_from_ = 0;
    Later<> on_ground_;
};
