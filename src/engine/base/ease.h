// Easing functions: turn the time of an animation (0 to 1) into its progress. Progress also goes from 0 to 1; some
// functions leave this range on the way.
#pragma once
#include <string_view>

namespace Ease {
class Fn {
public:
    using Curve = double (*)(double t, double overshoot);
    constexpr Fn(Curve curve = nullptr, double overshoot = 0) : curve_(curve), overshoot_(overshoot) {}
    double operator()(double t) const { return curve_(t, overshoot_); }
    // Sets how far a Back function overshoots, for example OutBack.By(5). Default: 1.7 (InOutBack: 2.6).
    constexpr Fn By(double overshoot) const { return {curve_, overshoot}; }
    constexpr explicit operator bool() const { return curve_ != nullptr; }
    friend constexpr bool operator==(const Fn&, const Fn&) = default;

private:
    Curve curve_;
    double overshoot_;
};

extern const Fn Linear, OutBounce;
extern const Fn InSine, OutSine, InOutSine;
extern const Fn InQuad, OutQuad, InOutQuad;
extern const Fn InCubic, OutCubic, InOutCubic;
extern const Fn InQuart, OutQuart, InOutQuart;
extern const Fn InExpo, OutExpo, InOutExpo;
extern const Fn InBack, OutBack, InOutBack;
extern const Fn InElastic, OutElastic, InOutElastic;
extern const Fn kDefault;  // OutQuad. For each Part of a tween without an ease of its own.

Fn Named(std::string_view name);  // For example "OutBack". Null if the name is unknown.
}  // namespace Ease
