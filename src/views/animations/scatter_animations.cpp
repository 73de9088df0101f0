#include "views/animations/scatter_animations.h"
#include "board/piece.h"
#include "core/audio_service.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/animations/piece_moves.h"
#include "views/effects.h"

using namespace PieceMoves;

namespace {
constexpr double kStagger = 0.02, kFirst = 0.1;

void Squash(Tween& sequence, SceneObject* source, double at) {
    sequence.Insert(at, ScaleTo(source, {1.2F, 0.7F, 1}, 0.1))
        .Insert(at + 0.1, ScaleTo(source, {0.7F, 1.2F, 1}, 0.1))
        .Insert(at + 0.2, ScaleTo(source, 1, 0.1).Ease(Ease::OutBack));
}
void Settle(Tween& sequence, SceneObject* landed, double at) {
    sequence.Insert(at, ScaleTo(landed, {1, 0.8F, 1}, 0.1))
        .Insert(at + 0.1, ScaleTo(landed, {0.9F, 1.1F, 1}, 0.1))
        .Insert(at + 0.2, ScaleTo(landed, 1, 0.1).Ease(Ease::OutBack));
}

// Shows sparks that fly with the piece.
void ShowRewardParticle(BoardElementView& view, BoardPosition at) {
    const auto sparks = ParticleView::Show("RewardDropParticles", at);
    if (!sparks) return;
    sparks->SyncRendererLayers(at.SetZ(BoardLayer::Default));
    view.Owner()->AddChild(Share(sparks->Owner()), Keep::World);
}

// Creates the piece's view at the source and lets it jump to its cell. The view grows on the way.
Handle<PieceBoardElementView> Throw(BoardRenderer& context, Tween& sequence, Piece& piece, Vec3 source, double start,
                                    double land) {
    const auto cell = piece.CachedPosition();
    const auto view = context.CreatePieceAt(piece, cell);
    if (!view) return nullptr;
    auto* object = view->Owner();
    object->SetScale({0, 0, 0});
    SortOnTop(context, *view);
    object->SetPosition({source.x, source.y, object->Position().z});
    const auto end = PlaceOf(context, cell);
    const double half = (land - start) / 2;
    sequence
        .Insert(
            start,
            WorldJumpTo(object, {end.x, end.y, object->WorldPosition().z}, 1, 1, land - start).Ease(Ease::InOutSine))
        .Insert(start, ScaleTo(object, 1.3, half))
        .Insert(start + half, ScaleTo(object, 1, std::min(half, 0.2)))
        .CallAt(land, Land(context, view, cell));
    return view;
}
}  // namespace

void ScatterPiecesAnimation::Animate(BoardRenderer& context) {
    const auto source = context.GetElementAt(From);
    const double last = std::max(0.0, kStagger * (static_cast<double>(Pieces.size()) - 1));
    ToggleView(false, Pieces);
    Tween sequence(this);
    if (!Pieces.empty()) {
        PlaySound(SoundId::DropObject);
        if (source) Squash(sequence, source->Owner(), 0.2);
    }
    double start = kFirst;
    for (const auto& piece : Pieces) {
        const auto view = Throw(context, sequence, *piece, PlaceOf(context, From), start, last + 0.5);
        start += kStagger;
        if (!view) continue;
        Settle(sequence, view->Owner(), last + 0.5);
        if (RewardEffect) ShowRewardParticle(*view, piece->CachedPosition());
    }
    if (Replace) sequence.CallAt(last + 0.4, [this, board = Handle(&context)] { ReplaceSource(*board); });
    sequence.OnEnd([this, board = Handle(&context)] {
        ToggleView(true, Pieces);
        CompleteAnimation(*board);
    });
}

void ScatterPiecesAnimation::ReplaceSource(BoardRenderer& context) {
    const auto view = context.RemoveElementAt(From, false);
    const auto of_piece = dynamic_cast<PieceBoardElementView*>(view.Get());
    const auto pieces = Replace();
    if (view) {
        const auto gone = [view, board = Handle(&context)] {
            if (view && board) board->DestroyElement(*view);
        };
        if (const auto effect = context.CreateBoardElementAt<AnimationView>(LeaveResource, From)) {
            effect->OnComplete.Connect(Always{gone});
            effect->Play(of_piece);
        } else {
            Tween(&context).Append(ScaleTo(view->Owner(), 0, 0.3).Ease(Ease::InBack)).OnEnd(gone);
        }
    }
    for (const auto& piece : pieces) {
        const auto grown = context.CreatePieceAt(*piece, piece->CachedPosition());
        if (!grown) continue;
        if (RewardEffect) ShowRewardParticle(*grown, piece->CachedPosition());
        ScaleView(*grown, 0);
        Tween(&context).Tagged(grown->Owner()).Append(ScaleViewTo(*grown, 1, 0.4).Ease(Ease::OutBack));
    }
}

void ReproductionPieceAnimation::Animate(BoardRenderer& context) {
    const auto source = BoardElement ? BoardElement : context.GetElementAt(From);
    const Vec3 place = BoardElement ? BoardElement->Owner()->Position() : PlaceOf(context, From);
    ToggleView(false, Pieces);
    PlaySound(SoundId::DropObject);
    Tween sequence(this);
    if (source && !Pieces.empty()) Squash(sequence, source->Owner(), 0);
    double start = kFirst;
    for (const auto& piece : Pieces) {
        const double land = start + 0.4;
        const auto view = Throw(context, sequence, *piece, place, start, land);
        start += kStagger;
        if (!view) continue;
        if (BoardElement) ShowRewardParticle(*view, piece->CachedPosition());
        const auto name = AnimationResourceSearch ? AnimationResourceSearch(piece->PieceType()) : std::string();
        if (name.empty()) {
            Settle(sequence, view->Owner(), land);
            continue;
        }
        sequence.CallAt(land, [name, view, at = piece->CachedPosition(), board = Handle(&context)] {
            const auto effect = board->CreateBoardElementAt<AnimationView>(name, at);
            if (effect && view) effect->Play(&*view);
        });
    }
    sequence.OnEnd([this, board = Handle(&context)] {
        ToggleView(true, Pieces);
        CompleteAnimation(*board);
    });
}
