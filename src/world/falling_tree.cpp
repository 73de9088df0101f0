// A felled tree tips over, lands with a thud and is gone in a puff. What never stood upright only goes in its puff.
#include "board/piece.h"
#include "board/piece_type.h"
#include "engine/scene/moves.h"
#include "render/piece_board_element_view.h"
#include "views/effects.h"

namespace {
class FallingTreeAnimationView : public ScaleAndFadeAnimationView {
public:
    static void Describe(Fields<FallingTreeAnimationView>& f) { f.Bind("land", &FallingTreeAnimationView::land_); }
    void Play(PieceBoardElementView* pieceView) override {
        land_->SetActive(false);
        const bool stands = pieceView && pieceView->ShownPiece() &&
                            PieceType::Is(pieceView->ShownPiece()->PieceType(), PieceTypeFilter::Tree);
        tree_ = stands ? pieceView->Where()->Find("View") : nullptr;
        if (!tree_) return Land(pieceView);
        constexpr double kFall = 0.45;
        Tween(this)
            .Append(TurnTo(&*tree_, {0, 0, 78}, kFall).Ease(Ease::InQuad))
            .Call([this, view = Handle(pieceView)] { Land(view.Get()); });
    }
    void CompleteAnimation() override {
        ScaleAndFadeAnimationView::CompleteAnimation();
        if (tree_) tree_->SetTurn({0, 0, 0});
        tree_ = nullptr;
    }

private:
    void Land(PieceBoardElementView* pieceView) {
        land_->SetActive(true);
        ScaleAndFadeAnimationView::Play(pieceView);
    }
    Handle<SceneObject> land_, tree_;
};
const InTemplates<FallingTreeAnimationView, ScaleAndFadeAnimationView> registered("FallingTreeAnimationView");
}  // namespace
