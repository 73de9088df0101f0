#include "merge/drops.h"
#include "board/board_logic.h"
#include "merge/drag_and_check_match_action.h"
#include "merge/modification_pieces_action.h"
#include "pieces/drop_to_piece_component.h"
#include "pieces/matchable_piece.h"

bool IsDraggable(const Piece& piece) {
    const auto drag = piece.GetComponent<DraggablePieceComponent>();
    return drag && drag->IsDraggable(piece.CachedPosition());
}
bool DropOnto(Piece& dragged, Piece& there, BoardPosition to, BoardPosition from) {
    const auto drop = dragged.GetComponent<DropToPieceComponent>();
    return drop && drop->DropTo(there, to, from);
}
bool IsHeldByDrop(const BoardLogicComponent& logic, BoardPosition cell) {
    return logic.IsLockedCell(cell) &&
           !logic.IsLockedCell(cell, {typeid(DragAndCheckMatchAction), typeid(ModificationPiecesAction)});
}
std::shared_ptr<IBoardAction> NewDrop(BoardPosition from, BoardPosition to, bool joins) {
    return New<DragAndCheckMatchAction>(from, to, joins);
}
