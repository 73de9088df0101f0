#include "merge/aim.h"
#include <algorithm>
#include <limits>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "merge/drops.h"
#include "pieces/drop_to_piece_component.h"
#include "pieces/field_finder.h"
#include "pieces/matchable_piece.h"
#include "pieces/touch_reaction.h"
#include "render/board_camera.h"
#include "render/board_hand.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/view_definition.h"

namespace {
// True for fog and silver mist. They cover many cells, so their position doesn't tell what is in front of them: they
// count as behind all other pieces.
bool IsFog(const Piece& piece) { return piece.PieceType() == PieceType::Fog || piece.PieceType() == PieceType::Mist; }
constexpr int kBehindAll = std::numeric_limits<int>::min() + 1;
// True if a tap has no effect. Where silver mists overlap, a tap goes to the one that the player has begun to pay for,
// since the others don't react yet.
bool IsIdle(const Piece& piece) {
    const auto tap = piece.GetComponent<TouchReactionComponent>();
    return !tap || tap->IsIdle();
}
constexpr float kFingertip = 0.3F;  // World units by which a finger may miss its target.
}  // namespace

Aim::Aim(BoardController& board, const Handle<CameraManipulator>& camera) : board_(&board), camera_(camera) {}

Piece* Aim::PieceOf(const BoardElementView* view) {
    const auto* of_piece = dynamic_cast<const PieceBoardElementView*>(view);
    auto* piece = of_piece ? of_piece->ShownPiece().Get() : nullptr;
    return piece && piece->IsValidPieceAt(piece->CachedPosition()) ? piece : nullptr;
}

BoardPosition Aim::CellAt(Vec2 world) const {
    return board_->BoardDef()->GetSectorPosition(world).SetZ(BoardLayer::Piece);
}

// Returns the piece that a touch of this view is meant for: usually the piece that the view shows. If that piece has
// just been merged, its view may still be in the cell, while the new piece there has no view yet. Then returns the new
// piece.
const Piece* Aim::MeantBy(const BoardElementView* view) const {
    if (const auto* piece = PieceOf(view); piece || !view) return piece;
    const auto cell = board_->GetComponent<BoardRenderer>()->GetBoardPosition(*view);
    const auto* next = board_->BoardLogic()->PieceAt(cell);
    const bool has_own = !next || next->ActorView();
    return has_own || CellAt(view->Owner()->WorldPosition().Flat()) != cell ? nullptr : next;
}

Handle<ITouchableBoardObjectLogic> Aim::LogicOf(BoardElementView& view) const {
    for (auto& logic : board_->BoardLogic()->GetComponentsBy<ITouchableBoardObjectLogic>())
        if (logic->Check(view)) return logic;
    return nullptr;
}

int Aim::RankOf(BoardPosition cell) const { return cell.X * board_->BoardLogic()->Width() - cell.Y + cell.Z; }

Handle<BoardElementView> Aim::Frontmost(bool onlyPieces) const {
    return FrontmostOf(camera_->GetTouchable(), onlyPieces);
}
bool Aim::IsInFront(const Piece& piece, Vec2 part) const {
    const auto view = piece.ActorView();
    if (!view) return false;
    const Vec2 there = view->Owner()->WorldPosition().Flat() + view->Outline().At(part);
    return FrontmostOf(BoardCamera::ViewsAt(there), true) == view;
}
Handle<BoardElementView> Aim::FrontmostOf(const std::vector<Handle<BoardElementView>>& views, bool onlyPieces) const {
    const auto& logic = *board_->BoardLogic();
    std::vector<Handle<ITouchableBoardObjectLogic>> others;
    if (!onlyPieces) others = logic.GetComponentsBy<ITouchableBoardObjectLogic>();
    Handle<BoardElementView> best;
    int best_rank = std::numeric_limits<int>::min();
    for (const auto& view : views) {
        int rank = best_rank;
        if (const auto* piece = PieceOf(view.Get()); piece && !logic.IsLockedCell(piece->CachedPosition()))
            rank = IsFog(*piece) ? kBehindAll + !IsIdle(*piece) : RankOf(piece->CachedPosition());
        for (std::size_t i = 0; i < others.size(); ++i)
            if (others[i]->Check(*view)) rank = std::numeric_limits<int>::max() - static_cast<int>(others.size() - i);
        if (rank <= best_rank) continue;
        best = view;
        best_rank = rank;
    }
    return best;
}

Handle<BoardElementView> Aim::WorkplaceBehind(const BoardElementView* front, Vec2 at) {
    const auto is_plinth = [](const Piece* piece) {
        const auto tap = piece ? piece->GetComponent<TouchReactionComponent>() : nullptr;
        return tap && tap->IsHelp();
    };
    const auto* plinth = PieceOf(front);
    if (!is_plinth(plinth)) return nullptr;
    for (auto& view : BoardCamera::ViewsAt(at)) {
        const auto* piece = PieceOf(view.Get());
        if (!piece || is_plinth(piece) || !PieceType::Is(piece->PieceType(), PieceTypeFilter::Workplace)) continue;
        for (const Vec2 way : {Vec2{0, 0}, Vec2{0, 1}, Vec2{-1, 0}, Vec2{1, 0}, Vec2{-0.7F, 0.7F}, Vec2{0.7F, 0.7F}}) {
            const Vec2 beside = at + way * kFingertip;
            if (piece->ActorView()->BodyCovers(beside) && !plinth->ActorView()->BodyCovers(beside)) return view;
        }
    }
    return nullptr;
}

Handle<BoardElementView> Aim::HiddenWorkplace(const BoardElementView* front, Vec2 at) const {
    const auto* before = PieceOf(front);
    if (front && !before) return nullptr;  // If `front` is an air ship or the like, it gets the tap.
    const auto is_hidden = [this](const Piece& piece) {
        constexpr int kFindable = 17;  // With fewer visible points out of 100, a picture counts as hidden.
        int seen = 0;
        for (float x = 0.05F; x < 1; x += 0.1F)
            for (float y = 0.05F; y < 1; y += 0.1F) seen += IsInFront(piece, {x, y});
        return seen < kFindable;
    };
    // If the piece in front is large, taps close to the bar count, too. A small piece needs all of its visible area for
    // its own taps.
    const float around = before && before->Multicellular() ? kFingertip : 0;
    const auto& logic = *board_->BoardLogic();
    for (const auto& cell : logic.PositionsCache()->GetUnlockedPiecePositionsByFilter(PieceTypeFilter::Workplace)) {
        const auto piece = logic.GetPieceAt(cell);
        const auto views = piece ? piece->GetComponent<ViewDefinitionComponent>() : nullptr;
        const auto bar = views ? views->GetView<UIBoardView>(ViewType::ObstacleProgress) : nullptr;
        if (bar && bar->IsShow() && bar->Bounds().Grown(around, around).Has(at) && is_hidden(*piece))
            return piece->ActorView();
    }
    return nullptr;
}

std::optional<BoardPosition> Aim::MovingCell(Vec2 at, const BoardElementView* touched) const {
    std::vector<BoardPosition> cells{CellAt(at)};
    for (auto& view : camera_->GetTouchable())
        if (const auto* piece = MeantBy(view.Get())) cells.push_back(piece->CachedPosition());
    const auto& logic = *board_->BoardLogic();
    const auto& fields = *logic.GetComponent<FieldFinderComponent>();
    std::erase_if(cells, [&](auto cell) {
        const auto* piece = logic.PieceAt(cell);
        if (!piece || IsHeldByDrop(logic, cell)) return !piece;
        const auto view = piece->ActorView();
        return !fields.IsLandingAt(cell) || !view ||
               view->IsOutOfPlace();  // Ignore thrown pieces: they fly over others.
    });
    if (cells.empty()) return {};
    const auto front = *std::ranges::max_element(cells, {}, [this](auto cell) { return RankOf(cell); });
    if (!touched) return front;
    const auto* piece = PieceOf(touched);
    return piece && RankOf(piece->CachedPosition()) < RankOf(front) ? std::optional(front) : std::nullopt;
}

Aim::Target Aim::TargetOf(const Piece& dragged, Vec2 point) const {
    const auto cell = CellAt(point);
    const auto drag = dragged.GetComponent<DraggablePieceComponent>();
    const auto has_use = [&](BoardPosition at) {
        return drag && (drag->IsUsedAt(at) || !drag->MergesAt(at).empty() || MergesSoon(dragged, at));
    };
    if (has_use(cell)) return {cell};
    // The cell of the frontmost piece under the finger for which `fits` returns true.
    const auto touched = [&](auto fits) {
        std::optional<BoardPosition> front;
        for (auto& below : camera_->GetTouchable()) {
            const auto* piece = MeantBy(below.Get());
            if (!piece || piece == &dragged || (front && RankOf(*front) > RankOf(piece->CachedPosition()))) continue;
            if (fits(*piece)) front = piece->CachedPosition();
        }
        return front;
    };
    const auto drop = dragged.GetComponent<DropToPieceComponent>();
    const auto takes = [&](const Piece& piece) {
        return has_use(piece.CachedPosition()) &&
               (!drop || !drop->TakesDropOnPicture || drop->TakesDropOnPicture(piece));
    };
    if (const auto use = touched(takes)) return {*use};
    const auto there = board_->BoardLogic()->GetPieceAt(cell);
    if (there.Get() == &dragged || dragged.Multicellular()) return {cell};
    // If the fingertip is on a piece of the same type, the player wants both side by side, whatever the dragged piece
    // is over.
    const auto like = touched([&](const Piece& piece) {
        return piece.PieceType() == dragged.PieceType() && drag && drag->IsValidDrag(piece.CachedPosition());
    });
    return like ? WithLike(*drag, *like, cell) : Target{cell};
}

// Returns the target if the fingertip is on a piece of the same type, in the cell `like`, while the dragged piece is
// over `cell`. Prefers a free cell beside `like` where the dragged piece would merge, then one where `like` doesn't
// hide it.
Aim::Target Aim::WithLike(const DraggablePieceComponent& drag, BoardPosition like, BoardPosition cell) const {
    Cells places = like.Neighbors();
    std::erase_if(places, [&](auto at) { return !board_->BoardLogic()->IsEmpty(at) || !drag.IsValidDrag(at); });
    std::ranges::stable_sort(places, {}, [&](auto at) { return BoardPosition::SqrMagnitude(at, cell); });
    for (const auto& place : places)
        if (!drag.MergesAt(place, true).empty()) return {place, true};
    if (!board_->BoardLogic()->IsEmpty(cell)) return {like};
    if (RankOf(cell) > RankOf(like)) return {cell};
    const auto seen = std::ranges::find_if(places, [&](auto at) { return RankOf(at) > RankOf(like); });
    return {seen == places.end() ? cell : *seen};
}
