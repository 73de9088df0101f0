#include "ui/screen_panels.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderers.h"
#include "engine/ui/touch.h"

namespace {
constexpr std::uint32_t kWindows = ~0xFFU;  // Render layers of the windows: 8 and above.

void Gather(const SceneObject& o, bool catches, std::vector<Rect>& panels) {
    if (o.group && !o.group->Shown()) return;
    if (const Box* box = o.box) {
        catches = box->catches && (catches || box->alone);
        const Camera* eye = catches && o.Get<TouchPart>() ? Touch::CameraOf(o) : nullptr;
        if (eye) {
            const Vec2 corner = box->InWorld({0, 0}).Flat();
            Rect seen = Rect::Of(corner, corner).With(box->InWorld({1, 1}).Flat());
            if (const auto clip = box->Clip()) seen = seen.Intersection(*clip);
            if (seen.Size().x > 0 && seen.Size().y > 0)
                panels.push_back(Rect::Of(eye->ToScreen(seen.Low()), eye->ToScreen(seen.High())));
        }
    }
    for (const auto& child : o.Children())
        if (child->IsOn()) Gather(*child, catches, panels);
}
}  // namespace

std::vector<Rect> ScreenPanels() {
    std::vector<Rect> panels;
    for (const Box* root : Box::Roots())
        if (kWindows >> root->Owner()->Layer() & 1) Gather(*root->Owner(), true, panels);
    return panels;
}
