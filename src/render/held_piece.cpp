#include "render/held_piece.h"
#include "engine/base/clock.h"
#include "engine/scene/tween.h"

namespace {
// Damping rate per second: with a higher rate, the body follows the view more closely.
constexpr double kFollowRate = 25;
// How high the body is raised, in world units: enough not to cover a piece of the same type below.
constexpr float kLift = 1.05F;
constexpr float kLiftByMouse = 0.35F;
constexpr float kGrowth = 0.18F, kTilt = -5;
constexpr double kFall = 0.3, kSquash = 0.22;  // In seconds.

// Scale of the piece after landing: flat at first, then a little too tall, then normal. `k`: progress, 0 to 1.
Vec3 Squashed(double k) {
    struct Key {
        double at;
        float wide, tall;
    };
    constexpr Key kKeys[]{{0, 1, 1}, {0.3, 1.14F, 0.84F}, {0.68, 0.96F, 1.05F}, {1, 1, 1}};
    const Key* key = kKeys;
    while (key[1].at < k) ++key;
    const double part = (k - key->at) / (key[1].at - key->at);
    return {Lerp(key->wide, key[1].wide, part), Lerp(key->tall, key[1].tall, part), 1};
}
}  // namespace

void HeldPiece::Hold(SceneObject& body, SceneObject& frame, float swollen, bool by_mouse) {
    if (!body_) {
        body_home_ = body.Position();
        frame_home_ = frame.Position();
        was_at_ = Owner()->WorldPosition().Flat();
    }
    body_ = &body;
    frame_ = &frame;
    swollen_ = swollen;
    lift_ = by_mouse ? kLiftByMouse : kLift;
    held_ = true;
    on_ground_ = {};
}

void HeldPiece::LetGo(Later<> onGround) {
    if (frame_) frame_->SetPosition(frame_home_);
    if (!std::exchange(held_, false)) return;
    free_ = 0;
    fell_from_ = raised_;
    on_ground_ = std::move(onGround);
}

void HeldPiece::Land() {
    on_ground_ = {};
    LetGo();
    if (body_) {
        body_->SetPosition(body_home_);
        body_->SetTurn({});
        body_->SetScale({1, 1, 1});
    }
    Owner()->Remove(*this);
}

void HeldPiece::LateUpdate() {
    const double left = std::exp(-kFollowRate * Clock::Delta());
    const Vec2 at = Owner()->WorldPosition().Flat();
    // After LetGo(), the body lags no further behind the view, so that the piece lands on its shadow.
    if (held_) behind_ = behind_ + was_at_ - at;
    behind_ = behind_ * left;
    was_at_ = at;
    swollen_ *= static_cast<float>(left);
    double squash = 0;
    if (held_) {
        raised_ = Lerp(1.0F, raised_, left);
    } else {
        free_ += Clock::Delta();
        const double fallen = std::min(free_ / kFall, 1.0);
        raised_ = fell_from_ * static_cast<float>(1 - fallen * fallen);
        if (fallen == 1) on_ground_.Once();
        squash = (free_ - kFall) / kSquash;
    }
    if (!body_ || squash >= 1) return Land();

    const float scale = 1 + kGrowth * raised_ + swollen_;
    body_->SetPosition(body_home_ + Vec3(behind_ + Vec2{0, lift_ * raised_}));
    body_->SetTurn({0, 0, kTilt * raised_});
    const Vec3 shape = Squashed(std::max(squash, 0.0));
    body_->SetScale({shape.x * scale, shape.y * scale, scale});
    if (held_) frame_->SetWorldPosition(Vec3(frame_at_) + frame_home_);
}
