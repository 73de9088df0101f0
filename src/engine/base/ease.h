// Eases: how a movement spends its time. Each takes and gives 0 to 1; some go beyond on the way.
#pragma once
#include <string_view>

namespace Ease {
class Fn {
public:
    using Curve = double (*)(double t, double beyond);
    constexpr Fn(Curve curve = nullptr, double beyond = 0) : curve_(curve), beyond_(beyond) {}
    double operator()(double t) const { return curve_(t, beyond_); }
    constexpr Fn By(double beyond) const { return {curve_, beyond}; }  // OutBack.By(5) goes far beyond; else it is 1.7
    constexpr explicit operator bool() const { return curve_ != nullptr; }
    friend constexpr bool operator==(const Fn&, const Fn&) = default;

private:
    Curve curve_;
    double beyond_;
};

extern const Fn Linear, OutBounce;
extern const Fn InSine, OutSine, InOutSine;
extern const Fn InQuad, OutQuad, InOutQuad;
extern const Fn InCubic, OutCubic, InOutCubic;
extern const Fn InQuart, OutQuart, InOutQuart;
extern const Fn InExpo, OutExpo, InOutExpo;
extern const Fn InBack, OutBack, InOutBack;
extern const Fn InElastic, OutElastic, InOutElastic;
extern const Fn kDefault;  // OutQuad: of all tweens that don't say

Fn Named(std::string_view name);  // "OutBack"; none for an unknown one
}  // namespace Ease
