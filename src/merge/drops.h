// Rules of drag and drop: which pieces the player can drag, and what a drop does.
#pragma once
#include "board/board_actions.h"
#include "board/piece.h"

class BoardLogicComponent;

class IRefusedDropListener {  // Implemented by components of pieces.
public:
    virtual ~IRefusedDropListener() = default;
    virtual void OnDropRefused(Piece& piece) = 0;  // The drop was refused, and the piece is back in its cell.
};

bool IsDraggable(const Piece& piece);  // True if the player can drag the piece now.
// Uses the dragged piece on another one, such as a red-cap on a building site. False if that isn't possible.
bool DropOnto(Piece& dragged, Piece& there, BoardPosition to, BoardPosition from);
// True if the cell is locked, but only by a drop or merge in progress.
bool IsHeldByDrop(const BoardLogicComponent& logic, BoardPosition cell);
// True if the dragged piece can't merge at `to` yet, but can as soon as other pieces have landed.
bool MergesSoon(const Piece& dragged, BoardPosition to);
std::shared_ptr<IBoardAction> NewDrop(BoardPosition from, BoardPosition to, bool joins_neighbours = false);
