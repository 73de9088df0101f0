#include "render/touch_region_controller.h"

bool TouchRegionController::IsMine(const Finger& finger) const {
    return camera_ && !finger.began_over_ui && region_.Has(camera_->ToWorld(finger.from));
}
void TouchRegionController::OnEnabled() {
    fingers_.push_back(Touch::OnTap.Connect(this, [this](const Finger& finger) {
        if (IsMine(finger)) OnTapEvent(camera_->ToWorld(finger.at), finger.taps);
    }));
    fingers_.push_back(Touch::OnHeld.Connect(this, [this](const Finger& finger) {
        if (finger.dragging && !pinches_ && IsMine(finger))
            OnDragEvent(camera_->ToWorld(finger.from) - camera_->ToWorld(finger.at));
    }));
    fingers_.push_back(Touch::OnUp.Connect(this, [this](const Finger& finger) {
        if (finger.dragging && !pinches_ && IsMine(finger)) OnDragEndEvent();
    }));
}
void TouchRegionController::OnDisabled() {
    fingers_.clear();
    pinches_ = false;
}
void TouchRegionController::Update() {
    const auto fingers = Touch::Fingers();
    pinches_ = fingers.size() == 2 && IsMine(*fingers[0]) && IsMine(*fingers[1]);
    if (pinches_) OnPinchEvent(Touch::Pinch(fingers));
}
