// Fades out a view over the board, such as a progress bar, before it gets behind the panels of the screen. In the
// view's template:
//     "EdgeFade": {"above": 1.2, "left": 2}
// "above", "left" and "right" are the distances from the view's position to its edges, in world units. At the right,
// where there are few panels, a negative "right" lets the view stay visible between them. With "yields": true, the view
// also fades out before it overlaps a button at the bottom of the screen.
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
        const auto* view = Owner()->Get<BoardElementView>();
        const auto definition = view->GetBoardRenderer() && view->GetBoardRenderer()->Board()
                                    ? view->GetBoardRenderer()->Board()->BoardDef()
                                    : nullptr;
        const auto camera = definition ? definition->ViewCamera : nullptr;
        if (!camera) return;
        const Vec3 place = Owner()->WorldPosition();
        const Vec2 at = camera->ToScreen(place);
        const float unit = camera->ToScreen(place + Vec3{1, 0}).x - at.x;
        const Rect free = camera->UncoveredArea();
        const bool inside =
            at.x - free.left >= left_ * unit && free.right - at.x >= right_ * unit && free.top - at.y >= above_ * unit;
        const bool seen = inside && !(yields_ && IsBehindAButton(*camera));
        auto* box = Owner()->box;
        box->catches = seen;
        if (box->Alpha() != (seen ? 1 : 0) && !Tween::Runs(box))
            Tween(this).Tagged(box).Append(FadeTo(box, seen ? 1 : 0, 0.2));
    }
    void OnReturned() override {
        Tween::Kill(Owner()->box);
        Owner()->box->SetAlpha(1);
        Owner()->box->catches = true;
    }

private:
    // Only buttons in the lowest quarter of the screen count. Their rectangles are updated only every few frames,
    // because the buttons don't move with the board. There are no updates while a window is open, because the window's
    // dark background covers the whole screen.
    bool IsBehindAButton(const CameraManipulator& camera) const {
        const auto ui = UIService::Current();
        const auto low = camera.ToScreen(Owner()->WorldPosition()).y < camera.ScreenSize().y / 4;
        if (!low || !ui) return false;
        constexpr std::uint64_t kUpdateEvery = 10;  // In frames.
        static std::uint64_t last_update = 0;
        static std::vector<Rect> panels;
        if (!ui->IsAnyOpen() && (last_update == 0 || Frame::Count() - last_update >= kUpdateEvery)) {
            last_update = Frame::Count();
            panels = ScreenPanels();
        }
        return std::ranges::any_of(Owner()->Children().front()->Children(), [&](const auto& part) {
            if (!part->IsOn()) return false;
            const auto corner = [&](Vec2 of) { return camera.ToScreen(part->box->InWorld(of)); };
            const Rect picture = Rect::Of(corner({0, 0}), corner({1, 1}));
            return std::ranges::any_of(panels, [&](const Rect& panel) { return panel.Overlaps(picture); });
        });
    }
    bool yields_ = false;
    float above_ = 0.4F, left_ = 0.4F, right_ = 0.4F;
};
const InTemplates<EdgeFade> registered("EdgeFade");
}  // namespace
