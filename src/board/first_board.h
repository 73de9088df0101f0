// FirstBoard() returns the board that is played. BoardPart() returns a component of that board or of its logic. Both
// return null if there is no board.
//     if (const auto board = FirstBoard()) board->Events().Raise(ClosePieceUI{});
//     if (const auto workers = BoardPart<WorkersComponent>()) workers->FlyExtra(from);
#pragma once
#include "board/board_controller.h"
#include "board/board_logic.h"

inline Handle<BoardController> FirstBoard() {
    const auto boards = BoardService::Current();
    return boards ? boards->FirstBoard() : nullptr;
}
template <class Part>
Handle<Part> BoardPart() {
    const auto board = FirstBoard();
    if (!board) return nullptr;
    if (const auto part = board->GetComponent<Part>()) return part;
    const auto logic = board->BoardLogic();
    return logic ? logic->GetComponent<Part>() : nullptr;
}
