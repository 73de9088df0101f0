// Detects gestures in an area of the world: taps, double taps, drags and pinches. All positions are in world units.
#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/touch.h"

class TouchRegionController : public Behaviour {
public:
    void Init(const Rect& region, Camera& view_camera) {
        region_ = region;
        camera_ = &view_camera;
    }
    Signal<Vec2, int> OnTapEvent;  // Position, and number of quick taps in a row.
    Signal<Vec2> OnDragEvent;      // Vector from the finger to where it came down.
    Signal<> OnDragEndEvent;
    // Raised once per frame during a pinch: the distance between the fingers before, divided by the distance now.
    Signal<float> OnPinchEvent;
    bool IsPinch() const { return pinches_; }

    void OnEnabled() override;
    void OnDisabled() override;
    void Update() override;

private:
    bool IsMine(const Finger& finger) const;
    Rect region_;
    Handle<Camera> camera_;
    std::vector<Connection> fingers_;
    bool pinches_ = false;
};
