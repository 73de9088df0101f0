#include "engine/base/ease.h"
#include <cmath>

namespace Ease {
namespace {
double Straight(double t, double) { return t; }
double Sine(double t, double) { return 1 - std::cos(t * 1.5707963267948966); }
double Quad(double t, double) { return t * t; }
double Cubic(double t, double) { return t * t * t; }
double Quart(double t, double) { return t * t * t * t; }
double Expo(double t, double) { return t <= 0 ? 0 : std::exp2(10 * t - 10); }
double Back(double t, double overshoot) { return t * t * ((overshoot + 1) * t - overshoot); }
double Elastic(double t, double) {
    return t <= 0 ? 0 : t >= 1 ? 1 : -std::exp2(10 * t - 10) * std::sin((t * 10 - 10.75) * 2.0943951023931953);
}
double Bounce(double t, double) {
    constexpr double n = 7.5625, d = 2.75;
    if (t < 1 / d) return n * t * t;
    if (t < 2 / d) return n * (t - 1.5 / d) * (t - 1.5 / d) + 0.75;
    if (t < 2.5 / d) return n * (t - 2.25 / d) * (t - 2.25 / d) + 0.9375;
    return n * (t - 2.625 / d) * (t - 2.625 / d) + 0.984375;
}
template <Fn::Curve in>
double Out(double t, double overshoot) {  // Mirrors `in`: the slow part comes last.
    return 1 - in(1 - t, overshoot);
}
template <Fn::Curve in>
double InOut(double t, double overshoot) {  // First half `in`, second half Out<in>.
    return t < 0.5 ? in(2 * t, overshoot) / 2 : 1 - in(2 - 2 * t, overshoot) / 2;
}
}  // namespace

// constexpr, as static objects in other files may use these before main() begins.
constexpr Fn Linear{Straight}, OutBounce{Bounce};
constexpr Fn InSine{Sine}, OutSine{Out<Sine>}, InOutSine{InOut<Sine>};
constexpr Fn InQuad{Quad}, OutQuad{Out<Quad>}, InOutQuad{InOut<Quad>};
constexpr Fn InCubic{Cubic}, OutCubic{Out<Cubic>}, InOutCubic{InOut<Cubic>};
constexpr Fn InQuart{Quart}, OutQuart{Out<Quart>}, InOutQuart{InOut<Quart>};
constexpr Fn InExpo{Expo}, OutExpo{Out<Expo>}, InOutExpo{InOut<Expo>};
constexpr Fn InBack{Back, 1.70158}, OutBack{Out<Back>, 1.70158}, InOutBack{InOut<Back>, 2.59491};
constexpr Fn InElastic{Elastic}, OutElastic{Out<Elastic>}, InOutElastic{InOut<Elastic>};
constexpr Fn kDefault = OutQuad;

Fn Named(std::string_view name) {
    static constexpr struct {
        std::string_view name;
        Fn ease;
    } kAll[] = {{"Linear", Linear},         {"InSine", InSine},
                {"OutSine", OutSine},       {"InOutSine", InOutSine},
                {"InQuad", InQuad},         {"OutQuad", OutQuad},
                {"InOutQuad", InOutQuad},   {"InCubic", InCubic},
                {"OutCubic", OutCubic},     {"InOutCubic", InOutCubic},
                {"InQuart", InQuart},       {"OutQuart", OutQuart},
                {"InOutQuart", InOutQuart}, {"InExpo", InExpo},
                {"OutExpo", OutExpo},       {"InOutExpo", InOutExpo},
                {"InBack", InBack},         {"OutBack", OutBack},
                {"InOutBack", InOutBack},   {"InElastic", InElastic},
                {"OutElastic", OutElastic}, {"InOutElastic", InOutElastic},
                {"OutBounce", OutBounce}};
    for (const auto& known : kAll)
        if (known.name == name) return known.ease;
    return nullptr;
}
}  // namespace Ease
