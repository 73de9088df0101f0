// The board, for all code that is no part of it.
//     if (const auto board = FirstBoard()) board->Events().Raise(ClosePieceUI{});
#pragma once
#include "board/board_controller.h"

inline Handle<BoardController> FirstBoard() {  // none before it stands
    const auto boards = BoardService::Current();
    return boards ? boards->FirstBoard() : nullptr;
}
