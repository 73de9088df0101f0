// Carries out a merge: takes the field off the board, puts what it became on free cells near the target, the last one
// on the target itself, and shows it. The cells stay locked until all has appeared. Without room for a large piece
// nothing happens.
#pragma once
#include <functional>
#include <optional>
#include "board/board_actions.h"
#include "board/piece.h"
#include "core/board_position.h"

class ModificationPiecesAction : public IBoardAction {
public:
    using Pieces = std::vector<std::shared_ptr<Piece>>;

    std::vector<int> NextPieces;  // in the order in which they are placed
    BoardPosition To;
    Cells Positions;                                     // the merge field
    std::function<void(const Pieces&)> OnCreatePiece;    // they stand on the board, not shown yet
    std::function<void(const Cells&)> OnSuccess;         // the field has flown together; where the new pieces stand
    std::function<void()> OnComplete, OnCustomComplete;  // they have appeared; the second is the caller's

    bool PerformAction(BoardController& board) override;

private:
    Cells PlacesFor(BoardController& board, std::size_t count) const;
    std::optional<BoardPosition> RoomFor(const BoardController& board, const Piece& large) const;
};
