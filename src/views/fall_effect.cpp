// An effect for pieces that are dropped from above: the piece falls faster and faster, and is squashed for a moment
// when it lands.
#include "engine/scene/moves.h"
#include "render/piece_board_element_view.h"
#include "views/effects.h"

namespace {
class FallAnimationView : public AnimationView {
public:
    static void Describe(Fields<FallAnimationView>& f) {
        f.Field("height", &FallAnimationView::height_).Field("duration", &FallAnimationView::duration_);
        f.Bind("land", &FallAnimationView::land_);
    }
    void Play(PieceBoardElementView* pieceView) override {
        AnimationView::Play(pieceView);
        land_->SetActive(false);
        auto* body = pieceView ? pieceView->Owner()->Find("View") : nullptr;
        if (!body) return;
        const Vec3 home = body->Position();
        body->SetPosition(home + Vec3{0, height_});
        Tween(this)
            .Append(MoveTo(body, home, duration_).Ease(Ease::InQuad))
            .Call([this] { land_->SetActive(true); })
            .Append(ScaleTo(body, {1.14F, 0.84F, 1}, 0.08))
            .Append(ScaleTo(body, {0.96F, 1.05F, 1}, 0.1))
            .Append(ScaleTo(body, 1, 0.1))
            .OnEnd([body = Handle(body), home] {
                if (!body) return;
                body->SetPosition(home);
                body->SetScale({1, 1, 1});
            });
    }

private:
    Handle<SceneObject> land_;
    float height_ = 3;
    double duration_ = 0.45;
};
const InTemplates<FallAnimationView, AnimationView> registered("FallAnimationView");
}  // namespace
