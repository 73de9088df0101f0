// What fingers do on a part of the world, told as gestures: taps, and quick ones in a row; drags; two fingers that move
// together or apart. Places are those of the camera's world.
#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/touch.h"

class TouchRegionController : public Behaviour {
public:
    void Init(const Rect& region, Camera& view_camera) {
        region_ = region;
        camera_ = &view_camera;
    }
    Signal<Vec2, int> OnTapEvent;  // where, the how manieth in a row
    Signal<Vec2> OnDragEvent;      // the way back to where it went down
    Signal<> OnDragEndEvent;
    Signal<float> OnPinchEvent;  // in each frame: the spread before by that of now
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
