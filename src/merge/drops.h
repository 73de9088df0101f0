// What a drag may pick up, and what letting go does.
#pragma once
#include "board/board_actions.h"
#include "board/piece.h"

class BoardLogicComponent;

class IComesHome {  // a component of a piece
public:
    virtual ~IComesHome() = default;
    virtual void OnCameHome(Piece& piece) = 0;  // it was refused where it was dropped, and has flown back
};

bool IsDraggable(const Piece& piece);                                               // by the player, now
bool DropOnto(Piece& dragged, Piece& there, BoardPosition to, BoardPosition from);  // whether the dragged piece took it
bool IsHeldByDrop(const BoardLogicComponent& logic, BoardPosition cell);  // a drop or a merge moves what stands there
bool MergesSoon(const Piece& dragged, BoardPosition to);                  // not yet, but once all has landed there
std::shared_ptr<IBoardAction> NewDrop(BoardPosition from, BoardPosition to, bool joins = false);
