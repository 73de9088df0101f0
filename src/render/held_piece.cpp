#include "render/held_piece.h"
#include "engine/base/clock.h"
#include "engine/scene/tween.h"

void HeldPiece::Hold(SceneObject& body, SceneObject& frame) {
    if (!body_) {
        body_home_ = body.Position();
        frame_home_ = frame.Position();
        was_at_ = Where()->WorldPosition().Flat();
    }
    body_ = &body;
    frame_ = &frame;
    held_ = true;
}

void HeldPiece::LetGo() {
    held_ = false;
    if (frame_) frame_->SetPosition(frame_home_);
}

void HeldPiece::Land() {
    LetGo();
    if (body_) {
        body_->SetPosition(body_home_);
        body_->SetTurn({});
        body_->SetScale({1, 1, 1});
    }
    Where()->Remove(*this);
}

void HeldPiece::LateUpdate() {
    constexpr double kSoftness = 25;  // of the way that is left, a second
    constexpr float kLift = 0.5F, kGrowth = 0.18F, kTilt = -5, kNothing = 0.004F;
    const double left = std::exp(-kSoftness * Clock::Delta());
    const Vec2 at = Where()->WorldPosition().Flat();
    behind_ = (behind_ + was_at_ - at) * left;
    was_at_ = at;
    raised_ = Lerp(held_ ? 1.0F : 0.0F, raised_, left);
    if (!body_ || (!held_ && raised_ + behind_.Length() < kNothing)) return Land();

    const float scale = 1 + kGrowth * raised_;
    body_->SetPosition(body_home_ + Vec3(behind_ + Vec2{0, kLift * raised_}));
    body_->SetTurn({0, 0, kTilt * raised_});
    body_->SetScale({scale, scale, scale});
    if (held_) frame_->SetWorldPosition(Vec3(frame_at_) + frame_home_);
}
