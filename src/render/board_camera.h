// The board's camera. One finger pans, and the board glides on after the finger is lifted. Two fingers or the mouse
// wheel zoom; the point between the fingers or under the mouse stays in place. The view never leaves Region() and stops
// softly at its edge. While a piece is dragged, the camera stands still, unless the finger rests at the edge of the
// screen: then the camera scrolls in that direction.
//
// The board's listeners (ITouchRegionListener) get no touches that begin on a panel or window, and none while a window
// is open. But OnUp or OnLost is called at the end of every touch, so that listeners can end what they have begun.
#pragma once
#include "board/camera_manipulator.h"
#include "core/record.h"
#include "engine/draw/drawing.h"
#include "engine/scene/tween.h"
#include "render/touch_region.h"

struct Finger;

struct CameraSettings {  // Read from resources/qv/camera.data.
    // A zoom is half the shorter side of the visible area, in world units.
    float NearestZoom = 6, FarthestZoom = 15, StartZoom = 10;
    // Damping rates per second: while dragging, while gliding on, and at the edge of Region(). With a higher rate, the
    // camera reaches its target sooner.
    float DragDampening = 28, GlideDampening = 6, EdgeDampening = 12;
    float ZoomDampening = 14;
    // For scrolling while a piece is held at the edge of the screen. `EdgeBand`: width of the edge, as a fraction of
    // the screen's height. `MouseEdgeBand`: the same for a mouse, in inches. `EdgeWait`: seconds until the scrolling
    // starts. `EdgeSpeed`: in world units per second.
    float EdgeBand = 0.12F, MouseEdgeBand = 0.2F, EdgeWait = 0.5F, EdgeSpeed = 12;
    // How far the view may go beyond the ground, as a fraction of the view's width. Leaves room for panels.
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
    // Views of the piece in the cell at this point, and of all pieces whose picture or badge covers the point. In no
    // particular order. Views with a TouchRegion are left out.
    static std::vector<Handle<BoardElementView>> ViewsAt(Vec2 world);
    int FingerCount() const override;

    void MoveTo(Vec2 to, double seconds, Ease::Fn ease, Later<> onComplete = {}) override;
    // `zoomPercent`: 0 is the nearest zoom, 1 the farthest. `way`: the camera passes through all of these points.
    void ZoomTo(float zoomPercent, Vec2 to, double seconds, Ease::Fn ease, Later<> onComplete = {});
    void ZoomTo(float zoomPercent, std::vector<Vec3> way, double seconds, Ease::Fn ease, Later<> onComplete = {});
    void StopMoving() override;
    // Zooms in a little when an island appears. The player can already move the camera.
    void EaseIn();
    bool IsAnimating() const { return animating_; }
    float Zoom() const { return camera_->size / Tall() / ease_in_scale_; }
    float GetZoomPercent() const;
    Rect Region() const;  // The area that may be visible at this zoom.

private:
    void HandleTouch(const Finger& finger, TouchPhase phase);
    bool IsBlocked() const;
    bool IsCovered() const;  // True if a window is open that takes touches, apart from the main screen.
    void CancelTouches();
    std::vector<const Finger*> BoardFingers() const;
    void Drag(const std::vector<const Finger*>& fingers, float seconds);
    void Follow(const Finger& finger);
    void StartGlide(const Finger& finger);
    void Pinch(const std::vector<const Finger*>& fingers, float seconds);
    void ScrollAtEdge(const Finger& finger, float seconds);
    void Start(Part move, float zoom, double seconds, Ease::Fn ease, Later<> onComplete);
    Part Way(Vec2 to, double seconds);
    void Place(Vec2 at);
    // The screen's height divided by its width, but at least 1.
    static float Tall() { return std::max(1.0F, Drawing::screen.y / Drawing::screen.x); }
    void ShowZoom(float zoom) { camera_->size = zoom * Tall() * ease_in_scale_; }
    void Halt() { remaining_ = speed_ = {}; }
    Vec2 Clamped(Vec2 at) const;
    float FarthestZoom() const;  // The farthest zoom at which the view fits into Region().
    float ZoomAt(float percent) const;

    CameraSettings settings_;
    Handle<Camera> camera_;
    Rect ground_{-100, -100, 100, 100};
    // How far the camera still has to move, in world units, and its speed, in units per second.
    Vec2 remaining_, speed_;
    // Set when a finger is lifted: the speed at which the board glides on, in world units per second.
    std::optional<Vec2> glide_speed_;
    Vec2 way_;          // Pixels of finger movement that the board hasn't followed yet.
    Vec2 rests_at_;     // Where the finger has stopped, in pixels. For ScrollAtEdge().
    float rested_ = 0;  // Seconds since the finger stopped there.
    bool glides_ = true, was_covered_ = false;
    bool tapped_panel_ = false;  // True after a tap on a panel. Quick taps that follow aren't meant for the board.
    float zoom_ = 10;            // The zoom that Zoom() is approaching.
    float tall_ = 1;             // Tall() in the last frame, to notice a new screen size.
    float ease_in_scale_ = 1;
    Vec2 zooms_about_;  // Position on the screen that stays in place while zooming.
    bool pinching_ = false, animating_ = false;
    Vec2 touched_at_;  // World position of the current touch event.
    std::vector<Handle<BoardElementView>> touched_regions_;
};
