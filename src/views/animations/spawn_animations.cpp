#include "views/animations/spawn_animations.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/animations/piece_moves.h"
#include "views/effects.h"

using namespace PieceMoves;

void SpawnPieceAtAnimation::Animate(BoardRenderer& context) {
    // The piece may have left the board already.
    const bool is_on_board = CreatedPiece->IsValidPieceAt(CreatedPiece->CachedPosition());
    const auto view = is_on_board ? context.CreatePieceAt(*CreatedPiece, At) : nullptr;
    if (!view) return CompleteAnimation(context);
    ToggleView(false, {CreatedPiece});
    const auto complete = [this, board = Handle(&context)] {
        ToggleView(true, {CreatedPiece});
        CompleteAnimation(*board);
    };
    if (const auto effect = context.CreateBoardElementAt<AnimationView>(AnimationResource, At)) {
        effect->OnComplete.Connect(this, complete);
        effect->Play(&*view);
        return;
    }
    ScaleView(*view, 0);
    Tween(this).Wait(Delay).Append(ScaleViewTo(*view, 1, 0.4).Ease(Ease::OutBack)).OnEnd(complete);
}

void SpawnPiceAndJumpAnimation::Animate(BoardRenderer& context) {
    const auto view = context.CreatePieceAt(*CreatedPiece, To);
    if (!view) return CompleteAnimation(context);
    auto* object = view->Owner();
    const auto start = PlaceOf(context, From), end = PlaceOf(context, To);
    object->SetScale({0, 0, 0});
    SortOnTop(context, *view);
    object->SetPosition({start.x, start.y, object->Position().z});
    Tween(this)
        .Insert(0, WorldJumpTo(object, {end.x, end.y, object->WorldPosition().z}, 1, 1, 0.4).Ease(Ease::InOutSine))
        .Insert(0, ScaleTo(object, 1.3, 0.2))
        .Insert(0.2, ScaleTo(object, 1, 0.2))
        .CallAt(0.4, Land(context, view, CreatedPiece->CachedPosition()))
        .Insert(0.4, ScaleTo(object, {1, 0.8F, 1}, 0.1))
        .Insert(0.5, ScaleTo(object, {0.9F, 1.1F, 1}, 0.1))
        .Insert(0.6, ScaleTo(object, 1, 0.1).Ease(Ease::OutBack))
        .OnEnd([this, board = Handle(&context)] { CompleteAnimation(*board); });
}

void CollapsePieceToAnimation::Animate(BoardRenderer& context) {
    const auto target = PlaceOf(context, To);
    const auto on_part_ended = [this, board = Handle(&context)] { OnPartEnded(*board); };
    Tween collapse(this);
    for (const auto& cell : Positions) {
        const auto view = context.RemoveElementAt(cell, false);
        if (!view) {
            collapse.CallAt(Delay + 0.3, on_part_ended);
            continue;
        }
        views_.push_back(view);
        if (To.IsValid()) SortOnTop(context, *view);
        collapse.Insert(Delay, WorldMoveTo(view->Owner(), {target.x, target.y, view->Owner()->WorldPosition().z}, 0.4)
                                   .Ease(Ease::OutBack));

        const Handle<PieceBoardElementView> of_piece = dynamic_cast<PieceBoardElementView*>(view.Get());
        const auto piece = of_piece ? of_piece->ShownPiece() : nullptr;
        const auto name =
            piece && AnimationResourceSearch ? AnimationResourceSearch(piece->PieceType()) : std::string();
        const auto shrink = [this, view, on_part_ended] {
            Tween(this).Append(ScaleTo(view->Owner(), 0, 0.3).Ease(Ease::OutBack)).CallAt(0.1, on_part_ended);
        };
        collapse.CallAt(Delay + 0.2, [this, name, cell, of_piece, shrink, on_part_ended, board = Handle(&context)] {
            const auto effect = board->CreateBoardElementAt<AnimationView>(name, cell);
            if (!effect) return shrink();
            effect->OnComplete.Connect(this, on_part_ended);
            effect->Play(of_piece.Get());
        });
    }
    Pieces.clear();
}

void CollapsePieceToAnimation::OnPartEnded(BoardRenderer& context) {
    if (++completeCount < Positions.size()) return;
    for (const auto& view : views_)
        if (view) context.DestroyElement(*view);
    CompleteAnimation(context);
}
