// One-shot effects on the board.
#pragma once
#include "board/board_position.h"

class BoardController;

struct Effects {
    // A merge of five, ten ...: cheers over the target.
    static void Announce(BoardController& board, BoardPosition at, int made, int merged);
};
