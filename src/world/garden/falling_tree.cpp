#include "world/garden/falling_tree.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"
#include "views/effects.h"
#include "world/life.h"

namespace {
Part Fall(SceneObject* tree) { return TurnTo(tree, {0, 0, 80}, 0.45).Ease(Ease::InQuad); }
const InTemplates<FallingTreeView, BoardElementView> falling("FallingTreeView");
}  // namespace

void FallingTreeView::Describe(Fields<FallingTreeView>& f) {
    f.Bind("tree", &FallingTreeView::tree_).Bind("land", &FallingTreeView::land_);
}
void FallingTreeView::Show(const PieceBoardElementView& stump, std::shared_ptr<const Sprite> tree) {
    const auto view = stump.GetBoardRenderer()->CreateBoardElementAt<FallingTreeView>(
        "FallingTree", stump.ShownPiece()->CachedPosition().SetZ(BoardLayer::FX));
    if (!view) return;
    auto* top = view->tree_->Owner();
    view->tree_->SetSprite(std::move(tree));
    view->tree_->SetAlpha(1);
    view->land_->SetActive(false);
    top->SetTurn({0, 0, 0});
    Tween(view.Get())
        .Append(Fall(top))
        .Call([view] { view->land_->SetActive(true); })
        .Append(FadeTo(view->tree_.Get(), 0, 0.25));
    view->DestroyOnBoard(2);
}

// The animation of an obstacle that disappears. Small trees never become a stump, so the whole tree falls over before
// it fades.
namespace {
class FelledAnimationView : public ScaleAndFadeAnimationView {
public:
    static void Describe(Fields<FelledAnimationView>& f) { f.Bind("land", &FelledAnimationView::land_); }
    void Play(PieceBoardElementView* pieceView) override {
        land_->SetActive(false);
        const auto piece = pieceView ? pieceView->ShownPiece() : nullptr;
        const auto life = piece ? piece->GetComponent<LifeComponent>() : nullptr;
        const bool falls = life && life->HP <= 2 && PieceType::Is(piece->PieceType(), PieceTypeFilter::Tree);
        tree_ = falls ? pieceView->Owner()->Find("View") : nullptr;
        if (!tree_) return Land(pieceView);
        Tween(this).Append(Fall(tree_.Get())).Call([this, view = Handle(pieceView)] { Land(view.Get()); });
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
const InTemplates<FelledAnimationView, ScaleAndFadeAnimationView> felled("FelledAnimationView");
}  // namespace
