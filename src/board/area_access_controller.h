// The cells that the player can reach: the largest open area of the island, the cells in `Anchors`, and all free cells
// connected to them. The area grows when an obstacle is removed.
#pragma once
#include "board/cell_set.h"
#include "board/piece_board_observer.h"
#include "core/entity.h"

class BoardController;

class AreaAccessControllerComponent : public Component<AreaAccessControllerComponent> {
public:
    const CellSet& AvailiablePositions() const { return available_; }  // The reachable cells, on the piece layer.
    std::vector<BoardPosition> Anchors;  // Cells that are always reachable, such as the middle of an island for sale.
    void FullRecalculate();
    // Makes this cell reachable, and the free cells connected to it. Call when a piece has left the cell.
    void LocalRecalculate(BoardPosition changedPosition);

    void OnRegisterEntity(ECSEntity& board) override;

private:
    std::vector<BoardPosition> DetectBasePoints() const;
    void Grow(BoardPosition from);
    Handle<BoardController> board_;
    std::vector<BoardPosition> base_points_;
    CellSet available_;
};

// Component of obstacles and plinths. When such a piece is removed, its cell becomes reachable.
class AreaRecalculateObserver : public Component<AreaRecalculateObserver>, public IPieceBoardObserver {
public:
    void OnRemoveFromBoard(BoardPosition position, Piece& context) override;
};
