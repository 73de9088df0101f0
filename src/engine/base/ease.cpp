#include "engine/base/ease.h"

Ease::Fn Ease::Named(std::string_view name) {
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
