// Tweens of scene objects: where they stand, how large and how turned they are. In the space of the parent unless said.
#pragma once
#include "engine/scene/scene.h"

Part MoveTo(SceneObject* o, const Vec3& to, double seconds);
Part MoveXTo(SceneObject* o, float x, double seconds);  // one axis: two such moves of one object add up
Part MoveYTo(SceneObject* o, float y, double seconds);
Part MoveBy(SceneObject* o, const Vec3& by, double seconds);  // the same
Part WorldMoveTo(SceneObject* o, const Vec3& to, double seconds);
// In arcs, which z does not follow.
Part JumpTo(SceneObject* o, const Vec3& to, double height, int jumps, double seconds);
Part WorldJumpTo(SceneObject* o, const Vec3& to, double height, int jumps, double seconds);
// From where it stands through all points, in the world.
Part FollowPath(SceneObject* o, std::vector<Vec3> points, double seconds);
Part ScaleTo(SceneObject* o, const Vec3& to, double seconds);
Part ScaleTo(SceneObject* o, double to, double seconds);
Part ScaleXTo(SceneObject* o, float x, double seconds);
Part ScaleYTo(SceneObject* o, float y, double seconds);
Part TurnTo(SceneObject* o, const Vec3& degrees, double seconds);

// Of anything with an alpha: a renderer, or a box with all that stands in it.
template <class T>
Part FadeTo(T* shown, float alpha, double seconds) {
    return To(shown, &T::Alpha, &T::SetAlpha, alpha, seconds);
}
