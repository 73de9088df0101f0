#include "board/multicellular_piece_board_observer.h"
#include <cmath>
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "pieces/matchable_piece.h"

std::vector<BoardPosition> MulticellularPieceBoardObserver::RealPositions() const {
    std::vector<BoardPosition> cells;
    for (const auto& offset : mask_) cells.push_back(GetPointInMask(real_position_, offset));
    return cells;
}
BoardPosition MulticellularPieceBoardObserver::GetTopPosition() const {
    const int side = static_cast<int>(std::sqrt(static_cast<double>(mask_.size())));
    return real_position_.Shifted(0, side - 1);
}
BoardPosition MulticellularPieceBoardObserver::GetPointInMask(BoardPosition position, BoardPosition offset) const {
    return position.Shifted(offset.X, offset.Y);
}

// Large pieces never merge by a drag.
void MulticellularPieceBoardObserver::OnRegisterEntity(ECSEntity& piece) {
    if (const auto matchable = piece.GetComponent<MatchablePieceComponent>()) matchable->Locker()->Lock(*this);
}
void MulticellularPieceBoardObserver::OnAddToBoard(BoardPosition position, Piece& piece) {
    real_position_ = position;
    for (const auto& cell : RealPositions())
        if (cell != position) piece.Context()->BoardLogic()->AddPieceToBoardSilent(cell.X, cell.Y, Share(&piece));
}
void MulticellularPieceBoardObserver::OnMovedFromToFinish(BoardPosition, BoardPosition to, Piece&) {
    real_position_ = to;
}
void MulticellularPieceBoardObserver::OnRemoveFromBoard(BoardPosition, Piece&) {}
