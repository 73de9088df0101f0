// The camera that the player moves: one finger pans, and the board glides on when it lifts; two fingers or the wheel
// zoom about the point between them. It never looks beyond its region, and comes to rest softly at its edge. While a
// piece is dragged it stands still, unless the finger rests at the edge of the screen: then it goes that way.
//
// Fingers that touch a window, or the board while a window covers it, never reach the board.
#pragma once
#include "board/camera_manipulator.h"
#include "core/record.h"
#include "engine/draw/drawing.h"
#include "engine/scene/tween.h"
#include "render/touch_region.h"

struct Finger;

struct CameraSettings {                                        // of resources/qv/camera.data
    float NearestZoom = 6, FarthestZoom = 15, StartZoom = 10;  // half the shorter side of what is seen, in units
    // How fast the way that is left shrinks, a second: under a finger, gliding, and braking at the edge.
    float DragDampening = 28, GlideDampening = 6, EdgeDampening = 12;
    float ZoomDampening = 14;
    // Where a finger that rests with a piece moves the camera: of the screen's height, for a mouse in inches; after how
    // many seconds; and how fast, in units a second.
    float EdgeBand = 0.12F, MouseEdgeBand = 0.2F, EdgeWait = 0.5F, EdgeSpeed = 12;
    // How much further than the ground it may look, in widths of the screen: room for the panels there.
    float LeftMargin = 0, TopMargin = 0, RightMargin = 0, BottomMargin = 0;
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
    void SetClampRegion(const Rect& ground) override { ground_ = ground; }
    std::vector<Handle<BoardElementView>> GetTouchable() const override;
    static std::vector<Handle<BoardElementView>> ViewsAt(Vec2 world);  // whose pictures show there, in any order
    int FingerCount() const override;

    void MoveTo(Vec2 to, double seconds, Ease::Fn ease, Later<> onComplete = {}) override;
    // 0 is the nearest zoom, 1 the farthest. Of several points it passes through all.
    void ZoomTo(float zoomPercent, Vec2 to, double seconds, Ease::Fn ease, Later<> onComplete = {});
    void ZoomTo(float zoomPercent, std::vector<Vec3> way, double seconds, Ease::Fn ease, Later<> onComplete = {});
    void StopMoving() override;
    void EaseIn();  // from a little farther out, while fingers may already move it
    bool IsAnimating() const { return animating_; }
    float Zoom() const { return camera_->size / Tall() / farther_; }
    float GetZoomPercent() const;
    Rect Region() const;  // that it may show at this zoom

private:
    void Hear(const Finger& finger, TouchPhase phase);
    bool IsBlocked() const;
    bool IsCovered() const;  // by a window
    void LoseFingers();
    std::vector<const Finger*> BoardFingers() const;
    void Drag(const std::vector<const Finger*>& fingers, float seconds);
    void Follow(const Finger& finger);
    void Swing(const Finger& finger);
    void Pinch(const std::vector<const Finger*>& fingers, float seconds);
    void ScrollAtEdge(const Finger& finger, float seconds);
    void Start(Part move, float zoom, double seconds, Ease::Fn ease, Later<> onComplete);
    Part Way(Vec2 to, double seconds);
    void Place(Vec2 at);
    static float Tall() { return std::max(1.0F, Drawing::screen.y / Drawing::screen.x); }  // its height by its width
    void ShowZoom(float zoom) { camera_->size = zoom * Tall() * farther_; }
    void Halt() { rest_ = speed_ = {}; }
    Vec2 Clamped(Vec2 at) const;
    float FarthestZoom() const;  // at which no more than the region is seen
    float ZoomAt(float percent) const;

    CameraSettings settings_;
    Handle<Camera> camera_;
    Rect ground_{-100, -100, 100, 100};
    Vec2 rest_, speed_;          // of the way that is still to go; units a second
    std::optional<Vec2> swing_;  // units a second, of the finger that has just lifted
    Vec2 way_;                   // pixels that a finger went and the board didn't yet
    Vec2 rests_at_;              // the finger that drags a piece, near the edge of the screen;
    float rested_ = 0;           // for so many seconds
    bool glides_ = true, was_covered_ = false;
    bool tapped_panel_ = false;  // by the last tap, or the first of its row
    float zoom_ = 10;            // that it eases to
    float tall_ = 1;             // of the screen as it was last seen
    float farther_ = 1;
    Vec2 zooms_about_;  // this point of the screen
    bool pinching_ = false, animating_ = false;
    Vec2 touched_at_;  // by the finger of the current event
    std::vector<Handle<BoardElementView>> touched_regions_;
};
