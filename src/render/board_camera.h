// The camera that the player moves: one finger pans, and the board glides on when it lifts; two fingers or the wheel
// zoom about the point between them. It never looks beyond its region, and comes to rest softly at its edge. While a
// piece is dragged it stands still, unless the finger nears the edge of the screen: then it goes that way.
//
// Fingers that touch a window, or the board while a window covers it, never reach the board.
#pragma once
#include "engine/base/ease.h"
#include "engine/base/later.h"
#include "core/record.h"
#include "engine/draw/drawing.h"
#include "render/camera_manipulator.h"

struct Finger;

struct CameraSettings {                      // of resources/qv/camera.data
    float NearestZoom = 6, FarthestZoom = 15, StartZoom = 10;  // half the height of what is seen, in units
    float SmoothTime = 0.1F;                 // of moves that the game makes
    float DragDampening = 28, GlideDampening = 6, ZoomDampening = 14;  // how much of the way is gone, a second
    float EdgeBand = 0.12F, EdgeSpeed = 12;  // of the screen's height; units a second
    float Margin = 3;                        // of the region around the ground that can be played on
    void Describe(Members& m);
};

class BoardCamera : public CameraManipulator {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void LateUpdate() override;

    Vec2 ToScreen(Vec3 world) const override { return camera_->ToScreen(world.Flat()); }
    Vec2 ToWorld(Vec2 screen) const override { return camera_->ToWorld(screen); }
    Vec2 ScreenSize() const override { return Drawing::screen; }
    void SetPosition(Vec2 world) override;
    void SetClampRegion(const Rect& ground) override;
    std::vector<Handle<BoardElementView>> GetTouchable() const override { return touchable_; }
    int FingerCount() const override;

    float Zoom() const { return camera_->size; }

    // For the game. While one runs, further ones and the player's fingers do nothing; Stop ends it where it is.
    void MoveTo(Vec2 to, double seconds, Ease::Fn ease, Later<> onComplete = {});
    void ZoomTo(float zoomPercent, Vec2 to, double seconds, Ease::Fn ease, Later<> onComplete = {});  // 0: nearest
    void StopMoving();
    bool IsAnimating() const { return animating_; }

private:
    void Hear(const Finger& finger, Event event);
    bool IsBlockedByUI() const;
    void Drag(float seconds);
    void Pinch(float seconds);
    void ScrollAtEdge(float seconds);
    Vec2 Clamped(Vec2 at) const;
    float FarthestZoom() const;  // at which no more than the region is seen

    CameraSettings settings_;
    Handle<Camera> camera_;
    Rect region_{-100, -100, 100, 100};
    Vec2 rest_;                             // of the way that is still to go
    float zoom_ = 10;                       // that it eases to
    bool animating_ = false;
    std::vector<Handle<BoardElementView>> touchable_;
};
