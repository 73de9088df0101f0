// The ground that the player reaches: the largest open part of the island, the places that open by themselves, and
// every free cell joined to them. It only grows while the board is played, when an obstacle leaves its cell.
#pragma once
#include "board/cell_set.h"
#include "board/piece_board_observer.h"
#include "core/entity.h"

class BoardController;

class AreaAccessControllerComponent : public Component<AreaAccessControllerComponent> {
public:
    const CellSet& AvailiablePositions() const { return available_; }  // on the piece layer
    std::vector<BoardPosition> Anchors;  // ground that opens by itself, however the player gets there
    void FullRecalculate();
    void LocalRecalculate(BoardPosition changedPosition);  // a piece has left this cell

    void OnRegisterEntity(ECSEntity& board) override;

private:
    std::vector<BoardPosition> DetectBasePoints() const;
    void Grow(BoardPosition from);
    Handle<BoardController> board_;
    std::vector<BoardPosition> base_points_;
    CellSet available_;
};

// On obstacles and pedestals: what they stood on opens when they leave.
class AreaRecalculateObserver : public Component<AreaRecalculateObserver>, public IPieceBoardObserver {
public:
    void OnRemoveFromBoard(BoardPosition position, Piece& context) override;
};
