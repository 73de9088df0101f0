// The footprint of a piece that covers several cells: the board holds the same piece in each of them.
// Such a piece is named by its lowest cell, the anchor, and moves and leaves as a whole.
#pragma once
#include "board/piece_board_observer.h"

class MulticellularPieceBoardObserver : public Component<MulticellularPieceBoardObserver>, public IPieceBoardObserver {
public:
    explicit MulticellularPieceBoardObserver(std::vector<BoardPosition> mask) : mask_(std::move(mask)) {}

    const std::vector<BoardPosition>& Mask() const { return mask_; }  // offsets from the anchor
    BoardPosition RealPosition() const { return real_position_; }     // the anchor
    std::vector<BoardPosition> CellsAt(BoardPosition anchor) const;   // in the order of the mask
    std::vector<BoardPosition> RealPositions() const { return CellsAt(real_position_); }
    BoardPosition GetTopPosition() const;  // of a square footprint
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
