#include "board/multicellular_piece_board_observer.h"
#include <cmath>
#include "board/board_controller.h"
#include "board/board_logic.h"

std::vector<BoardPosition> MulticellularPieceBoardObserver::CellsAt(BoardPosition anchor) const {
    std::vector<BoardPosition> cells;
    for (const auto& offset : mask_) cells.push_back(GetPointInMask(anchor, offset));
    return cells;
}
BoardPosition MulticellularPieceBoardObserver::GetTopPosition() const {
    const int side = static_cast<int>(std::sqrt(static_cast<double>(mask_.size())));
    return real_position_.Shifted(0, side - 1);
}
BoardPosition MulticellularPieceBoardObserver::GetPointInMask(BoardPosition position, BoardPosition offset) const {
    return position.Shifted(offset.X, offset.Y);
}

void MulticellularPieceBoardObserver::OnAddToBoard(BoardPosition position, Piece& piece) {
    real_position_ = position;
    for (const auto& cell : RealPositions())
        if (cell != position) piece.Board()->BoardLogic()->AddPieceToBoardSilent(cell.X, cell.Y, Share(&piece));
}
void MulticellularPieceBoardObserver::OnMovedFromToFinish(BoardPosition, BoardPosition to, Piece&) {
    real_position_ = to;
}
void MulticellularPieceBoardObserver::OnRemoveFromBoard(BoardPosition, Piece&) {}
