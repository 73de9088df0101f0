#include "views/animations/move_animations.h"
#include "core/audio_service.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/animations/piece_moves.h"

using namespace PieceMoves;

namespace {
constexpr double kSeconds = 0.4;

Part Glide(const BoardRenderer& board, const BoardElementView& view, BoardPosition to) {
    return MoveTo(view.Owner(), PlaceOf(board, to), kSeconds).Ease(Ease::InOutSine);
}
void Fly(Tween& tween, BoardRenderer& board, const Handle<BoardElementView>& view, BoardPosition to) {
    if (!view) return;
    SortOnTop(board, *view);
    tween.Insert(0, Glide(board, *view, to)).CallAt(kSeconds, Land(board, view, to));
}
}  // namespace

void MovePieceFromToAnimation::Animate(BoardRenderer& context) {
    const auto view = context.GetElementAt(From);
    context.MoveElement(From, To);
    Tween move(this);
    if (view) {
        SortOnTop(context, *view);
        move.Append(Glide(context, *view, To)).Call(Land(context, view, To));
    }
    move.OnEnd([this, board = Handle(&context)] { CompleteAnimation(*board); });
}
void MovePieceFromToAnimation::StopAnimation(BoardRenderer&) { Tween::Complete(this); }

void MovePiecesFromToAnimation::Animate(BoardRenderer& context) {
    if (From.size() != To.size()) return CompleteAnimation(context);
    Tween moves(this);
    for (std::size_t i = 0; i < From.size(); ++i) {
        const auto view = context.GetElementAt(From[i]);
        context.MoveElement(From[i], To[i]);
        Fly(moves, context, view, To[i]);
    }
    moves.OnEnd([this, board = Handle(&context)] { CompleteAnimation(*board); });
}

void SwapPiecesAnimation::Animate(BoardRenderer& context) {
    const auto a = context.GetElementAt(PointA), b = context.GetElementAt(PointB);
    context.SwapElements(PointA, PointB);
    Tween moves(this);
    Fly(moves, context, a, PointB);
    Fly(moves, context, b, PointA);
    moves.OnEnd([this, board = Handle(&context)] { CompleteAnimation(*board); });
}

void MulticellularSwapPiecesAnimation::Animate(BoardRenderer& context) {
    for (const auto& piece : AllPieces)
        if (const auto view = piece->ActorView()) context.RemoveElement(*view, false);
    Tween moves(this);
    const std::size_t large = FromPositions.size(), displaced = AllPieces.size() - large;
    for (std::size_t n = 0; n < displaced; ++n) {
        const auto cell = AllPieces[large + n]->CachedPosition();
        const Handle<BoardElementView> view = AllPieces[large + n]->ActorView();
        if (!context.SetElementAt(cell, view, true)) continue;
        const double start = kSeconds * static_cast<double>(n) / static_cast<double>(displaced);
        moves.Insert(start, JumpTo(view->Owner(), PlaceOf(context, cell), 1, 1, kSeconds))
            .CallAt(start + kSeconds, Land(context, view, cell));
    }
    const Handle<BoardElementView> view = MulticellularPiece->ActorView();
    if (context.SetElementAt(MulticellularPiece->CachedPosition(), view, true))
        moves.Insert(0, MoveTo(view->Owner(), PlaceOf(context, To), kSeconds))
            .CallAt(kSeconds, Land(context, view, To));
    moves.OnEnd([this, board = Handle(&context)] { CompleteAnimation(*board); });
}

// The tween is tagged with the view: whatever ends the tweens of the view also ends this animation.
void ResetPiecePositionAnimation::Animate(BoardRenderer& context) {
    const auto there = context.GetElementAt(At);
    const Handle<PieceBoardElementView> view = dynamic_cast<PieceBoardElementView*>(there.Get());
    if (!view) return CompleteAnimation(context);
    view_ = view;
    context.StopMoveAnimationsAt(At);
    SortOnTop(context, *view);

    const auto audio = JxAudioService::Current();
    const auto near = [view, place = PlaceOf(context, At),
                       heard = audio && audio->IsPlaying(SoundId::ObjectRelease)]() mutable {
        constexpr float kNear = 0.6F;
        if (heard || !view || (view->Owner()->Position().Flat() - place.Flat()).Length() >= kNear) return;
        heard = true;
        PlaySound(SoundId::ObjectRelease);
    };
    Tween(this)
        .Tagged(view)
        .Append(Glide(context, *view, At).OnStep(near))
        .OnEnd([this, land = Land(context, view, At), board = Handle(&context)] {
            land();
            CompleteAnimation(*board);
        });
}
void ResetPiecePositionAnimation::StopAnimation(BoardRenderer&) {
    if (view_) Tween::Complete(view_);
}

void BouncePieceAnimation::Animate(BoardRenderer& context) {
    const auto view = BoardElement ? BoardElement : context.GetElementAt(From);
    Tween squash(this);
    if (view)
        squash.Append(ScaleTo(view->Owner(), {1.2F, 0.7F, 1}, 0.1))
            .Append(ScaleTo(view->Owner(), {0.7F, 1.2F, 1}, 0.1))
            .Append(ScaleTo(view->Owner(), 1, 0.1).Ease(Ease::OutBack));
    squash.OnEnd([this, board = Handle(&context)] { CompleteAnimation(*board); });
}
