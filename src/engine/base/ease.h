// Eases: how a movement spends its time. Each takes and gives 0 to 1; some go beyond on the way.
#pragma once
#include <cmath>
#include <string_view>

namespace Ease {
using Fn = double (*)(double);

inline double Linear(double t) { return t; }

template <Fn in>
double Out(double t) {
    return 1 - in(1 - t);
}  // the other way round
template <Fn in>
double InOut(double t) {
    return t < 0.5 ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
}  // first, then back

inline double InSine(double t) { return 1 - std::cos(t * 1.5707963267948966); }
inline double InQuad(double t) { return t * t; }
inline double InCubic(double t) { return t * t * t; }
inline double InQuart(double t) { return t * t * t * t; }
inline double InExpo(double t) { return t <= 0 ? 0 : std::exp2(10 * t - 10); }
template <int tenths>
double InBackBy(double t) {  // how far it draws back
    constexpr double s = tenths / 10.0;
    return t * t * ((s + 1) * t - s);
}
inline double InBack(double t) { return t * t * (2.70158 * t - 1.70158); }
inline double InElastic(double t) {
    return t <= 0 ? 0 : t >= 1 ? 1 : -std::exp2(10 * t - 10) * std::sin((t * 10 - 10.75) * 2.0943951023931953);
}
inline double OutBounce(double t) {
    constexpr double n = 7.5625, d = 2.75;
    if (t < 1 / d) return n * t * t;
    if (t < 2 / d) return n * (t - 1.5 / d) * (t - 1.5 / d) + 0.75;
    if (t < 2.5 / d) return n * (t - 2.25 / d) * (t - 2.25 / d) + 0.9375;
    return n * (t - 2.625 / d) * (t - 2.625 / d) + 0.984375;
}

inline constexpr Fn OutSine = Out<InSine>, InOutSine = InOut<InSine>;
inline constexpr Fn OutQuad = Out<InQuad>, InOutQuad = InOut<InQuad>;
inline constexpr Fn OutCubic = Out<InCubic>, InOutCubic = InOut<InCubic>;
inline constexpr Fn OutQuart = Out<InQuart>, InOutQuart = InOut<InQuart>;
inline constexpr Fn OutExpo = Out<InExpo>, InOutExpo = InOut<InExpo>;
inline constexpr Fn OutBack = Out<InBack>, InOutBack = InOut<InBackBy<26>>;
inline constexpr Fn OutElastic = Out<InElastic>, InOutElastic = InOut<InElastic>;
inline constexpr Fn kDefault = OutQuad;  // of all tweens that don't say

Fn Named(std::string_view name);  // "OutBack"; none for an unknown one
}  // namespace Ease
