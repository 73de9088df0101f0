#include "render/falling_view.h"
#include <cmath>

namespace {
float Distance(const Vec3& a, const Vec3& b) { return std::hypot(a.x - b.x, a.y - b.y, a.z - b.z); }
}  // namespace

void FallingView::FallTo(Way way) {
    // End other movements of the view first.
    if (const auto* view = Owner()->Get<BoardElementView>()) Tween::Complete(view);
    way_ = std::move(way);
    falls_ = true;
    falling_ = 0;
}

void FallingView::Update() {
    if (!falls_) return;
    auto& view = *Owner();
    const Vec3 from = view.Position();
    const auto seconds = static_cast<float>(Clock::Delta());
    const float left = Distance(from, way_.To), step = way_.Speed * seconds;
    if (left <= step) {
        view.SetPosition(way_.To);
        return Stop();
    }
    const Vec3 at = from + (way_.To - from) * (step / left);
    if (at.y < way_.FasterBelow) {
        falling_ += seconds;
        way_.Speed += way_.Acceleration * seconds;
    }
    const auto* before = way_.Before ? way_.Before->Owner() : nullptr;
    if (!before || Distance(before->Position(), at) >= way_.Apart) return view.SetPosition(at);
    const auto* other = before->Get<FallingView>();
    way_.Speed = 0.9F * (other && other->falls_ ? other->way_.Speed : way_.Speed);
}
