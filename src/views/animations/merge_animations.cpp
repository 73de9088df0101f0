#include "views/animations/merge_animations.h"
#include <algorithm>
#include <limits>
#include "board/board_controller.h"
#include "board/piece_type.h"
#include "core/audio_service.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"
#include "render/held_piece.h"
#include "render/piece_board_element_view.h"
#include "views/animations/animation_overrides.h"
#include "views/animations/piece_moves.h"
#include "views/effects.h"

using namespace PieceMoves;

bool AnimationStartAction::PerformAction(BoardController& board) {
    board.GetComponent<BoardRenderer>()->AddAnimationToQueue(Animation);
    return true;
}

namespace {
void ShowParticles(std::string_view name, BoardPosition sorted_at, const Vec3& place, double scale) {
    const auto particles = ParticleView::Show(name, sorted_at);
    if (!particles) return;
    particles->Owner()->SetWorldPosition({place.x, place.y, particles->Owner()->Position().z});
    particles->Owner()->SetScale(Vec3{1, 1, 1} * scale);
}
}  // namespace

void MatchPieceToAnimation::Animate(BoardRenderer& context) {
    if (std::ranges::none_of(Positions, [&](auto cell) { return bool(context.GetElementAt(cell)); })) {
        Tween(this).OnEnd([this, board = Handle(&context)] { CompleteAnimation(*board); });
        return;
    }
    const auto large =
        std::ranges::find_if(NextPieces, [](auto& piece) { return static_cast<bool>(piece->Multicellular()); });
    const Vec3 target = large == NextPieces.end() ? PlaceOf(context, To) : MiddleOf(**large);
    const int width = large == NextPieces.end() ? 1 : WidthOf(**large);
    PlaySoundByMergeType(context);
    ToggleView(false, NextPieces);

    Tween flight(this);
    flight.Speed(1.2).CallAt(0, [target, at = To] {
        ShowParticles("SmolderingParticles", at.SetZ(BoardLayer::PieceUP1), target, 1);
        ShowParticles("MergeParticleSystem", at.SetZ(BoardLayer::UI), target, 1);
    });
    for (const auto& cell : Positions) {
        const auto view = context.GetElementAt(cell);
        if (!view) continue;
        auto* object = view->Owner();
        Tween::Kill(object);  // Stops an earlier merge that may still be scaling the view.

        // A single piece isn't merged, but turns into another piece. Its view then stays in place and shrinks.
        const bool turns = Positions.size() == 1;
        flight.Insert(turns ? 0.35 : 0,
                      WorldMoveTo(object, {target.x, target.y, object->WorldPosition().z}, turns ? 0.1 : 0.25));
        if (cell == To) {
            SortOnTop(context, *view);
            flight.Insert(0.25, ScaleViewTo(*view, 1.2, 0.1)).Insert(0.35, ScaleViewTo(*view, 0, 0.1));
            continue;
        }
        flight.Insert(0.15, ScaleTo(object, 0, 0.2));
        // The trail isn't a child of the view, because the view disappears first.
        if (const auto trail = ParticleView::Show("TrailMergeParticles", cell)) {
            trail->Owner()->SetWorldPosition(object->WorldPosition());
            flight.Insert(0, WorldMoveTo(trail->Owner(), target, 0.25));
        }
    }
    flight.CallAt(0.35, [target, width, at = To] {
        ShowParticles("ExplosionParticleSystem", at.SetZ(BoardLayer::PieceUP1), target, width);
    });
    flight.OnEnd([this, board = Handle(&context)] {
        ToggleView(true, NextPieces);
        for (const auto& cell : Positions) board->RemoveElementAt(cell, true);
        CompleteAnimation(*board);
    });
}

void MatchPieceToAnimation::PlaySoundByMergeType(const BoardRenderer& context) const {
    const auto count = Positions.size();
    // If there is only one piece, it turns into a finished building, which has its own sound.
    if (count == 1) return;
    constexpr int kFirst = std::numeric_limits<int>::min(), kLast = std::numeric_limits<int>::max();
    constexpr auto kAny = PieceTypeFilter::Default;
    static constexpr struct {
        int first, last;
        PieceTypeFilter filter;
        std::string_view sound;
    } kSounds[] = {
        {PieceType::Boost_CR, PieceType::Boost_CR, kAny, SoundId::CrystalUse},
        {PieceType::Hard1, PieceType::Hard6, kAny, SoundId::MergeHardCurr},
        {PieceType::Soft1, PieceType::Soft8, kAny, SoundId::MergeSoftCurr},
        {kFirst, kLast, PieceTypeFilter::Chest, SoundId::MergeChest},
        {PieceType::Boost_CR1, PieceType::Boost_CR2, kAny, SoundId::MergeCrystalParts},
        {PieceType::Boost_CR3, PieceType::Boost_CR3, kAny, SoundId::MergeCrystalDone},
    };
    const auto first = context.GetElementAt(Positions.front());
    const auto* view = dynamic_cast<PieceBoardElementView*>(first.Get());
    const auto piece = view ? view->ShownPiece() : nullptr;
    const auto& type = PieceType::GetDefById(piece ? piece->PieceType() : PieceType::None);
    for (const auto& row : kSounds)
        if (type.Id >= row.first && type.Id <= row.last && type.Is(row.filter)) return PlaySound(row.sound);
    PlaySound(count > 4 ? SoundId::MergeFive : count == 4 ? SoundId::MergeFour : SoundId::MergeMain);
}

void MatchSpawnPiecesAtAnimation::Animate(BoardRenderer& context) {
    ToggleView(false, Pieces);
    Tween growth(this);
    for (std::size_t i = 0; i < Pieces.size(); ++i) {
        const auto cell = Pieces[i]->CachedPosition();
        // If the piece has left the board already, it needs no view.
        if (!Pieces[i]->IsValidPieceAt(cell)) continue;
        if (Pieces[i]->GetComponent<TransientPieceComponent>()) continue;
        const auto view = context.CreatePieceAt(*Pieces[i], cell);
        if (!view) continue;
        view->SyncRendererLayers(cell.SetZ(BoardLayer::PieceUP1));
        if (SpawnByEffect(context, *view, *Pieces[i])) continue;
        ScaleView(*view, 0.001);  // Too small to be visible, but taps already reach it.
        growth.Insert(0.1, ScaleViewTo(*view, 1.2, 0.4)).CallAt(0.5, [view] {
            if (view) Settle(*view);
        });
    }
    growth.OnEnd([this, board = Handle(&context)] { OnPartEnded(*board); });
}

bool MatchSpawnPiecesAtAnimation::SpawnByEffect(BoardRenderer& context, PieceBoardElementView& view,
                                                const Piece& piece) {
    const auto cell = piece.CachedPosition();
    const auto name = AnimationOverrideDataService::Find(piece.PieceType(), &AnimationDef::OnMergeSpawn);
    const auto effect = context.CreateBoardElementAt<AnimationView>(name, cell);
    if (!effect) return false;
    ++left_;
    effect->OnComplete.Connect(this, [this, cell, view = Handle(&view), board = Handle(&context)] {
        if (view) view->SyncRendererLayers(cell);
        OnPartEnded(*board);
    });
    const auto middle = MiddleOf(piece);
    effect->Owner()->SetWorldPosition({middle.x, middle.y, effect->Owner()->Position().z});
    effect->Owner()->SetScale(Vec3{1, 1, 1} * WidthOf(piece));
    effect->Play(&view);
    return true;
}

void MatchSpawnPiecesAtAnimation::OnPartEnded(BoardRenderer& context) {
    if (--left_ > 0) return;
    ToggleView(true, Pieces);
    CompleteAnimation(context);
}
