// What always hangs over the board is gone before it gets below the panels of the screen:
//     "EdgeFade": {"above": 1.2, "left": 2}    so many units it reaches over its place, and to the left of it
// At the right there are few: who has "right" below 0 is seen between them.
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "engine/scene/moves.h"
#include "engine/ui/box.h"
#include "render/board_renderer.h"

namespace {
class EdgeFade : public Behaviour {
public:
    static void Describe(Fields<EdgeFade>& f) {
        f.Field("above", &EdgeFade::above_).Field("left", &EdgeFade::left_).Field("right", &EdgeFade::right_);
    }
    void LateUpdate() override {
        const auto* view = Where()->Get<BoardElementView>();
        const auto definition = view->Views() && view->Views()->Board() ? view->Views()->Board()->BoardDef() : nullptr;
        const auto camera = definition ? definition->ViewCamera : nullptr;
        if (!camera) return;
        const Vec3 place = Where()->WorldPosition();
        const Vec2 at = camera->ToScreen(place);
        const float unit = camera->ToScreen(place + Vec3{1, 0}).x - at.x;
        const Rect free = camera->Uncovered();
        const bool seen =
            at.x - free.left >= left_ * unit && free.right - at.x >= right_ * unit && free.top - at.y >= above_ * unit;
        auto* box = Where()->box;
        box->catches = seen;
        if (box->Alpha() != (seen ? 1 : 0) && !Tween::Runs(box))
            Tween(this).Tagged(box).Append(FadeTo(box, seen ? 1 : 0, 0.2));
    }
    void OnReturned() override {
        Tween::Kill(Where()->box);
        Where()->box->SetAlpha(1);
        Where()->box->catches = true;
    }

private:
    float above_ = 0.4F, left_ = 0.4F, right_ = 0.4F;
};
const InTemplates<EdgeFade> registered("EdgeFade");
}  // namespace
