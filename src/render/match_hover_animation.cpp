#include "render/match_hover_animation.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"
#include "render/held_piece.h"
#include "render/piece_board_element_view.h"

void MatchHoverAnimation::Animate(BoardRenderer& context) {
    HoverPosition.Z = From.Z = BoardLayer::Piece;
    for (const auto& position : PiecePositions) {
        context.StopMoveAnimationsAt(position);
        const auto cell = position.SetZ(BoardLayer::Piece);
        const auto there = context.GetElementAt(cell);
        auto* view = dynamic_cast<PieceBoardElementView*>(there.Get());
        if (!view) continue;
        if (!view->IsHighlighted() || cell == From) {
            lit_.push_back(view);
            view->ToggleHighlight(true);
            if (cell != From) view->ToggleSelection(true, true);  // The dragged piece already has a frame.
        }
        if (cell != From && cell != HoverPosition) Lean(context, *view, cell);
    }
}

void MatchHoverAnimation::Lean(const BoardRenderer& context, PieceBoardElementView& view, BoardPosition cell) {
    auto* body = view.Owner()->Find("View");
    if (!body) return;
    Tween::Complete(&view);  // The view may still be returning from the last animation.
    if (auto* held = view.Owner()->Get<HeldPiece>()) held->Land();
    const int rings = std::max(std::abs(cell.X - HoverPosition.X), std::abs(cell.Y - HoverPosition.Y));
    const float step = rings < 3 ? 0.35F : 0.35F / static_cast<float>(rings - 1);
    const auto& definition = *context.Board()->BoardDef();
    const Vec3 home = body->Position(), way = definition.GetPiecePosition(HoverPosition.X, HoverPosition.Y).Flat() -
                                              definition.GetPiecePosition(cell.X, cell.Y).Flat();
    leaning_.push_back(&view);
    Tween(this)
        .Tagged(&view)
        .Loop()
        .Append(MoveTo(body, home + way * std::min(1.0F, step / way.Flat().Length()), 0.4).Ease(Ease::InBack))
        .Append(MoveTo(body, home, 0.2).Ease(Ease::Linear))
        .OnEnd([this, home, body = Handle(body), view = Handle(&view)] {
            const auto rest = [body, home] { body->SetPosition(home); };
            if (isRevert) Tween(&*view).Append(MoveTo(&*body, home, 0.2)).OnEnd(rest);
            else rest();
        });
}

void MatchHoverAnimation::StopAnimation(BoardRenderer& context) {
    for (const auto& view : std::exchange(leaning_, {}))
        if (view) Tween::Kill(view);
    for (const auto& view : std::exchange(lit_, {})) {
        if (!view) continue;
        view->ToggleHighlight(false);
        if (view->ShownPiece() && view->ShownPiece()->CachedPosition() != From) view->ToggleSelection(false, true);
    }
    CompleteAnimation(context);
}

void MatchHoverAnimation::RevertAnimation(BoardRenderer& context) {
    isRevert = true;
    StopAnimation(context);
    isRevert = false;
}
