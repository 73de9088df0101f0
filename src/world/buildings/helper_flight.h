// A helper leaps into a building site and out again, next to it; or his thread does, when he has no time left.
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
