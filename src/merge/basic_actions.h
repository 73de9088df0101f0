// Small board actions for other features to queue: a callback, a merge check, a move, new pieces.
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
    double Delay;  // In seconds, after the board step. 0 or less: no delay.

    void CancelAction();  // No effect if the callback has already run.
    bool PerformAction(BoardController& board) override;

private:
    bool canceled_ = false;
};

class CheckMatchAction : public IBoardAction {  // Merges the piece at `At` with those around it, if there are enough.
public:
    explicit CheckMatchAction(BoardPosition at) : At(at) {}
    BoardPosition At;
    bool PerformAction(BoardController& board) override;
};

class MovePieceFromToAction : public IBoardAction {  // Moves a piece to a free cell, then checks for a merge.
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
    std::string SpawnResource;             // Effect with which the piece appears. Empty: the piece just grows.
    float Delay = 0;                       // In seconds, until the piece begins to grow. Ignored with an effect.
    std::function<void()> OnComplete;      // Called when the piece has appeared.
    std::function<void()> OnFailedAction;  // Called if the cell is occupied, locked or off the board.
    bool IsCheckMatch = false;             // True: checks for a merge afterwards.
    std::function<void(BoardPosition top)> OnSuccessEvent;  // Called before OnComplete. `top`: the piece's upper cell.
    bool PerformAction(BoardController& board) override;
};
using SpawnPieceAtAction = CreatePieceAtAction;

class FillBoardAction : public IBoardAction {  // Puts pieces of one type on several cells, locked or not.
public:
    FillBoardAction(int piece, std::vector<BoardPosition> positions)
        : PieceTypeId(piece), Positions(std::move(positions)) {}
    int PieceTypeId;
    std::vector<BoardPosition> Positions, Refused;     // `Refused`: cells that were not free.
    std::function<void(BoardController&)> OnComplete;  // Called when the last piece has appeared.
    bool PerformAction(BoardController& board) override;
};

class SpawnPiecesAction : public IBoardAction {  // Adds pieces: the highest type on `At`, the others around it.
public:
    SpawnPiecesAction(std::vector<int> pieces, BoardPosition at) : Pieces(std::move(pieces)), At(at) {}
    std::vector<int> Pieces;
    BoardPosition At;
    bool IsCheckMatch = false;
    // Called with all cells when the piece on `At` has appeared.
    std::function<void(const std::vector<BoardPosition>&)> OnSuccessEvent;
    bool PerformAction(BoardController& board) override;
};

class SpawnPiceAndJumpAction : public IBoardAction {  // A new piece that jumps from `From` to `To`.
public:
    SpawnPiceAndJumpAction(int piece, BoardPosition from, BoardPosition to) : PieceTypeId(piece), From(from), To(to) {}
    int PieceTypeId;
    BoardPosition From, To;
    bool PerformAction(BoardController& board) override;
};
