// What always hangs over the board is gone before it gets below the panels of the screen:
//     "EdgeFade": {"above": 1.2, "left": 2}    so many units it reaches over its place, and to the left of it
// At the right there are few: who has "right" below 0 is seen between them. Who "yields" is also gone before it
// sticks out behind a button.
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "engine/scene/frame.h"
#include "engine/scene/moves.h"
#include "engine/ui/box.h"
#include "render/board_renderer.h"
#include "ui/screen_panels.h"
#include "ui/ui_manager.h"

namespace {
class EdgeFade : public Behaviour {
public:
    static void Describe(Fields<EdgeFade>& f) {
        f.Field("above", &EdgeFade::above_).Field("left", &EdgeFade::left_).Field("right", &EdgeFade::right_);
        f.Field("yields", &EdgeFade::yields_);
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
        const bool inside =
            at.x - free.left >= left_ * unit && free.right - at.x >= right_ * unit && free.top - at.y >= above_ * unit;
        const bool seen = inside && !(yields_ && IsBehindAButton(*camera));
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
    // They stand in the lowest quarter of the screen, and stay where they are while the island moves or a window is
    // open, whose shade would cover everything.
    bool IsBehindAButton(const CameraManipulator& camera) const {
        const auto ui = UIService::Current();
        const auto low = camera.ToScreen(Where()->WorldPosition()).y < camera.ScreenSize().y / 4;
        if (!low || !ui) return false;
        constexpr std::uint64_t kNew = 10;  // frames
        static std::uint64_t asked = 0;
        static std::vector<Rect> panels;
        if (!ui->IsAnyOpen() && (asked == 0 || Frame::Count() - asked >= kNew)) {
            asked = Frame::Count();
            panels = ScreenPanels();
        }
        return std::ranges::any_of(Where()->Children().front()->Children(), [&](const auto& part) {
            if (!part->IsOn()) return false;
            const auto corner = [&](Vec2 of) { return camera.ToScreen(part->box->InWorld(of)); };
            const Rect picture = Rect::Of(corner({0, 0}), corner({1, 1}));
            return std::ranges::any_of(panels, [&](const Rect& panel) { return panel.Meets(picture); });
        });
    }
    bool yields_ = false;
    float above_ = 0.4F, left_ = 0.4F, right_ = 0.4F;
};
const InTemplates<EdgeFade> registered("EdgeFade");
}  // namespace
