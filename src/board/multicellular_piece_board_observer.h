// Stores which cells a large piece covers. The board stores the piece in each of these cells. The piece's position is
// its anchor: the cell with the lowest X and Y, or the middle cell if the piece is a fog.
#pragma once
#include "board/piece_board_observer.h"

class MulticellularPieceBoardObserver : public Component<MulticellularPieceBoardObserver>, public IPieceBoardObserver {
public:
    explicit MulticellularPieceBoardObserver(std::vector<BoardPosition> mask) : mask_(std::move(mask)) {}

    // Offsets of the covered cells from the anchor. For a fog, these aren't offsets, but the positions of the cells.
    const std::vector<BoardPosition>& Mask() const { return mask_; }
    BoardPosition RealPosition() const { return real_position_; }  // The anchor.
    // The cells covered with this anchor, in the order of Mask().
    std::vector<BoardPosition> CellsAt(BoardPosition anchor) const;
    std::vector<BoardPosition> RealPositions() const { return CellsAt(real_position_); }
    BoardPosition GetTopPosition() const;  // The cell with the lowest X and the highest Y. Only for squares.
    virtual BoardPosition GetPointInMask(BoardPosition position, BoardPosition offset) const;

    void OnAddToBoard(BoardPosition position, Piece& context) override;
    void OnMovedFromToFinish(BoardPosition from, BoardPosition to, Piece& context) override;
    void OnRemoveFromBoard(BoardPosition position, Piece& context) override;

protected:
    void SetMask(std::vector<BoardPosition> mask) { mask_ = std::move(mask); }

private:
    std::vector<BoardPosition> mask_;
    BoardPosition real_position_{0, 0, 0};
};
