#include "merge/drops.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "merge/drag_and_check_match_action.h"
#include "merge/modification_pieces_action.h"
#include "pieces/drop_to_piece_component.h"
#include "pieces/field_finder.h"
#include "pieces/match_action_builder.h"
#include "pieces/matchable_piece.h"
#include "pieces/worker_piece_board_observer.h"

bool IsDraggable(const Piece& piece) {
    const auto drag = piece.GetComponent<DraggablePieceComponent>();
    return drag && drag->IsDraggable(piece.CachedPosition());
}
bool DropOnto(Piece& dragged, Piece& there, BoardPosition to, BoardPosition from) {
    if (const auto worker = dragged.GetComponent<BaseWorkerPieceBoardObserver>()) return worker->Use(to, true);
    const auto drop = dragged.GetComponent<DropToPieceComponent>();
    return drop && drop->DropTo(there, to, from);
}
bool IsHeldByDrop(const BoardLogicComponent& logic, BoardPosition cell) {
    return logic.IsLockedCell(cell) &&
           !logic.IsLockedCell(cell, {typeid(DragAndCheckMatchAction), typeid(ModificationPiecesAction)});
}
bool MergesSoon(const Piece& dragged, BoardPosition to) {
    const auto& logic = *dragged.Board()->BoardLogic();
    const auto& fields = *logic.GetComponent<FieldFinderComponent>();
    const auto& rule = *logic.GetComponent<MatchActionBuilderComponent>();
    const int own = dragged.PieceType();
    const auto from = dragged.CachedPosition();
    const auto* there = logic.PieceAt(to);
    if (!there || !there->GetComponent<MatchablePieceComponent>()) return false;
    if ((own != PieceType::Boost_CR && own != there->PieceType()) || !fields.PieceIsCorrect(own, from)) return false;
    const auto merges = [&](int type, const Cells& field) {
        return type != -1 && rule.CheckMatch(field, type, to).merges;
    };
    // True if a merge has to wait for this cell. Cells that only a drop has locked can merge already, except `to`.
    const auto lands = [&](auto cell) {
        return fields.IsLandingAt(cell) && (cell == to || logic.IsLockedCell(cell, fields.Drops));
    };
    Cells now, soon{from};
    // If the pieces at `from` and `to` are neighbours of the same type, begin with an empty list. Otherwise, the search
    // would stop at `from` and miss the pieces behind it.
    if (own == there->PieceType() && from.IsNeighbor(to)) soon.clear();
    return merges(fields.Find(to, soon, true), soon) && std::ranges::any_of(soon, lands) &&
           !merges(rule.FindDropField(from, to, now), now);
}
std::shared_ptr<IBoardAction> NewDrop(BoardPosition from, BoardPosition to, bool joins_neighbours) {
    return New<DragAndCheckMatchAction>(from, to, joins_neighbours);
}
