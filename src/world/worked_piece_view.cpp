#include "world/worked_piece_view.h"
#include "engine/scene/moves.h"
#include "render/board_materials.h"
#include "world/life.h"

static const InTemplates<WorkedPieceView, PieceBoardElementView> registered("WorkedPieceView");

void WorkedPieceView::Describe(Fields<WorkedPieceView>& f) { f.Bind("View/body", &WorkedPieceView::root_); }

void WorkedPieceView::Init(BoardRenderer& renderer, Piece& piece) {
    PieceBoardElementView::Init(renderer, piece);
    const auto life = piece.GetComponent<WorkplaceLifeComponent>();
    if (!life) return;
    begins_ = life->TimerWork->OnStart.Connect(this, &WorkedPieceView::PlayWorkAnimation);
    ends_ = life->TimerWork->OnComplete.Connect(
        this, [this] { SetCustomMaterial(BoardElementMaterialType::PiecesHighlightMaterial, false); });
    if (life->TimerWork->IsStarted) PlayWorkAnimation();
}

void WorkedPieceView::PlayWorkAnimation() {
    ParticleView::Show("MiningParticles", ShownPiece()->CachedPosition());
    SetCustomMaterial(BoardElementMaterialType::PiecesHighlightMaterial, true);
    Tween::Kill(root_);
    constexpr Vec3 kShapes[] = {{1.13F, 0.98F, 1}, {1.03F, 1.13F, 1}, {1.13F, 0.98F, 1}, {1, 1, 1}};
    Tween shakes(this);
    shakes.Tagged(root_).Loop(3);
    for (const Vec3& shape : kShapes) shakes.Append(ScaleTo(&*root_, shape, 0.18).Ease(Ease::Linear));
}

void WorkedPieceView::ResetViewOnDestroy() {
    begins_ = {}, ends_ = {};
    Tween::Kill(root_);
    root_->SetScale({1, 1, 1});
    PieceBoardElementView::ResetViewOnDestroy();
}
