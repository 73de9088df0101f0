// Small changes of the board that features queue: a call in the board step, a merge check, a move, new pieces.
#pragma once
#include <functional>
#include "board/board_actions.h"
#include "board/piece.h"
#include "core/board_position.h"

class CallbackAction : public IBoardAction {
public:
    explicit CallbackAction(Later<BoardController&> callback, double delay = -1)
        : Callback(std::move(callback)), Delay(delay) {}
    Later<BoardController&> Callback;
    double Delay;  // seconds after its board step; none below 0

    void CancelAction();  // the call never comes, unless it came already
    bool PerformAction(BoardController& board) override;

private:
    bool canceled_ = false;
};

class CheckMatchAction : public IBoardAction {  // merges what lies there, if it is enough
public:
    explicit CheckMatchAction(BoardPosition at) : At(at) {}
    BoardPosition At;
    bool PerformAction(BoardController& board) override;
};

class MovePieceFromToAction : public IBoardAction {  // onto free ground, then looks for a merge
public:
    MovePieceFromToAction(BoardPosition from, BoardPosition to) : From(from), To(to) {}
    BoardPosition From, To;
    bool PerformAction(BoardController& board) override;
};

class CreatePieceAtAction : public IBoardAction {
public:
    CreatePieceAtAction(int pieceType, BoardPosition at) : PieceTypeId(pieceType), At(at) {}
    int PieceTypeId;
    BoardPosition At;
    std::string SpawnResource;                              // the effect that brings it
    float Delay = 0;                                        // seconds before it is seen
    std::function<void()> OnComplete;                       // it has appeared
    std::function<void()> OnFailedAction;                   // the cell is taken, locked or off the board
    bool IsCheckMatch = false;                              // looks for a merge afterwards
    std::function<void(BoardPosition top)> OnSuccessEvent;  // it has appeared; its upper cell
    bool PerformAction(BoardController& board) override;
};
using SpawnPieceAtAction = CreatePieceAtAction;

class FillBoardAction : public IBoardAction {  // pieces of one type, without locks
public:
    FillBoardAction(int piece, std::vector<BoardPosition> positions)
        : PieceTypeId(piece), Positions(std::move(positions)) {}
    int PieceTypeId;
    std::vector<BoardPosition> Positions, Refused;     // where they shall stand; where there was no room
    std::function<void(BoardController&)> OnComplete;  // the last one has appeared
    bool PerformAction(BoardController& board) override;
};

class SpawnPiecesAction : public IBoardAction {  // the highest type on the cell itself, the others around it
public:
    SpawnPiecesAction(std::vector<int> pieces, BoardPosition at) : Pieces(std::move(pieces)), At(at) {}
    std::vector<int> Pieces;
    BoardPosition At;
    bool IsCheckMatch = false;
    std::function<void(const std::vector<BoardPosition>&)> OnSuccessEvent;  // the one on the cell has appeared
    bool PerformAction(BoardController& board) override;
};

class SpawnPiceAndJumpAction : public IBoardAction {  // jumps over from another cell
public:
    SpawnPiceAndJumpAction(int piece, BoardPosition from, BoardPosition to) : PieceTypeId(piece), From(from), To(to) {}
    int PieceTypeId;
    BoardPosition From, To;
    bool PerformAction(BoardController& board) override;
};
