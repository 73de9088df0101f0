// Moves a red-cap into a building site and out again, to a free cell nearby. If the red-cap has no time left, a piece
// of thread comes out instead.
#pragma once
#include "board/board_actions.h"
#include "board/piece.h"

class HelperFlightAction : public IBoardAction {
public:
    HelperFlightAction(Handle<Piece> helper, BoardPosition site) : helper_(helper), site_(site) {}
    bool PerformAction(BoardController& board) override;

private:
    Handle<Piece> helper_;
    BoardPosition site_;
};
