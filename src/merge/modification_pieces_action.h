// Carries out a merge: removes the merged pieces and puts the new ones on free cells near the target, the last one on
// the target itself. The cells are locked until the new pieces have appeared. Nothing happens if there is no room for a
// piece of several cells.
#pragma once
#include <functional>
#include <optional>
#include "board/board_actions.h"
#include "board/piece.h"
#include "core/board_position.h"

class ModificationPiecesAction : public IBoardAction {
public:
    using Pieces = std::vector<std::shared_ptr<Piece>>;

    std::vector<int> NextPieces;  // In the order of placement; the last goes to `To`.
    BoardPosition To;
    Cells Positions;  // The cells of the merged pieces.
    // Called when the new pieces are on the board, but not visible yet.
    std::function<void(const Pieces&)> OnCreatePiece;
    // Called with the cells of the new pieces when the merged ones have flown together.
    std::function<void(const Cells&)> OnSuccess;
    // Called in this order when the new pieces have appeared.
    std::function<void()> OnComplete, OnCustomComplete;

    bool PerformAction(BoardController& board) override;

private:
    Cells PlacesFor(BoardController& board, std::size_t count) const;
    std::optional<BoardPosition> RoomFor(const BoardController& board, const Piece& large) const;
};
