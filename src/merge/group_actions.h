// Actions that add or remove several pieces together.
#pragma once
#include <functional>
#include "board/board_actions.h"
#include "board/piece.h"
#include "core/board_position.h"
#include "engine/base/ordered_map.h"

// Adds several pieces. Quests and the Book of Things are notified when all of them are on the board.
class CreateGroupPieces : public IBoardAction {
public:
    using Group = OrderedMap<BoardPosition, std::shared_ptr<Piece>>;
    OrderedMap<BoardPosition, int> Pieces;  // The piece type for each cell.
    // Called when all pieces are on the board. Pieces that the callback erases from the group aren't shown, and quests
    // and the Book of Things aren't notified of them.
    std::function<void(Group&)> LogicCallback;
    std::function<void()> OnSuccessEvent;
    bool PerformAction(BoardController& board) override;
};

// Removes pieces at once; their views then shrink into one cell.
class CollapsePieceToAction : public IBoardAction {
public:
    BoardPosition To;
    std::vector<BoardPosition> Positions;
    std::shared_ptr<IBoardAction> OnCompleteAction;  // Queued after the animation.
    std::function<void()> OnComplete;
    std::function<std::string(int pieceType)> AnimationResourceSearch;
    bool PerformAction(BoardController& board) override;

private:
    std::vector<BoardPosition> GetPositionsIncludeMask(const BoardController& board) const;
};
