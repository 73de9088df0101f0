// Tweens that move, rotate and scale scene objects. Values are relative to the parent, except in FollowPath and
// functions that begin with World: these use world coordinates.
#pragma once
#include "engine/scene/scene.h"

Part MoveTo(SceneObject* o, const Vec3& to, double seconds);
Part MoveXTo(SceneObject* o, float x, double seconds);  // Doesn't change y and z, so MoveYTo can run at the same time.
Part MoveYTo(SceneObject* o, float y, double seconds);
// Several MoveBy tweens can run at the same time: their movements are added.
Part MoveBy(SceneObject* o, const Vec3& by, double seconds);
Part WorldMoveTo(SceneObject* o, const Vec3& to, double seconds);
// Moves in `jumps` arcs. `height` affects only y, not z.
Part JumpTo(SceneObject* o, const Vec3& to, double height, int jumps, double seconds);
Part WorldJumpTo(SceneObject* o, const Vec3& to, double height, int jumps, double seconds);
// Follows a smooth curve from the present position through all points, in world coordinates.
Part FollowPath(SceneObject* o, std::vector<Vec3> points, double seconds);
Part ScaleTo(SceneObject* o, const Vec3& to, double seconds);
Part ScaleTo(SceneObject* o, double to, double seconds);
Part ScaleXTo(SceneObject* o, float x, double seconds);
Part ScaleYTo(SceneObject* o, float y, double seconds);
Part TurnTo(SceneObject* o, const Vec3& degrees, double seconds);

// Fades anything with Alpha() and SetAlpha(): a renderer, or a Box with all its content.
template <class T>
Part FadeTo(T* shown, float alpha, double seconds) {
    return To(shown, &T::Alpha, &T::SetAlpha, alpha, seconds);
}
