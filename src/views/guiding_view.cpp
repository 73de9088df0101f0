#include "views/guiding_view.h"

void GuidingPieceView::OnDragStart(BoardPosition at, Vec2 world) {
    PieceBoardElementView::OnDragStart(at, world);
    lifted_ = true;
    targets_ = FindTargets();
    Light(true);
    OnLifted();
}
void GuidingPieceView::OnDragEnd(BoardPosition at, Vec2 world) {
    PieceBoardElementView::OnDragEnd(at, world);
    Rest();
}
void GuidingPieceView::ResetViewOnDestroy() {
    Rest();
    PieceBoardElementView::ResetViewOnDestroy();
}

void GuidingPieceView::Rest() {
    if (!std::exchange(lifted_, false)) return;
    OnRest();
    Light(false);
    targets_.clear();
}
void GuidingPieceView::Light(bool on) const {
    for (const auto& target : targets_)
        if (const auto view = target ? target->ActorView() : nullptr) {
            view->ToggleHighlight(on);
            view->ToggleSelection(on, true);
        }
}
