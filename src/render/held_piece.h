// A piece in the player's hand. Its body hangs above its place, larger and tilted, and follows softly wherever the view
// jumps; the frame lies on the cell where it would land. Let go, it sinks back, and then this part is gone.
#pragma once
#include "engine/scene/scene.h"

class HeldPiece : public Behaviour {
public:
    void Hold(SceneObject& body, SceneObject& frame);
    void LayFrame(Vec2 world) { frame_at_ = world; }
    void LetGo();
    void Land();  // at once
    void LateUpdate() override;

private:
    Handle<SceneObject> body_, frame_;
    Vec3 body_home_, frame_home_;
    Vec2 frame_at_, was_at_, behind_;  // behind_: how far the body still is from where the view is
    float raised_ = 0;                 // 0 to 1
    bool held_ = false;
};
