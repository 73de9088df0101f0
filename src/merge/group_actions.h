// Groups of pieces that come or go together.
#pragma once
#include <functional>
#include "board/board_actions.h"
#include "board/piece.h"
#include "core/board_position.h"
#include "engine/base/ordered_map.h"

// A whole group appears at once; quests and codex hear of it when all stand.
class CreateGroupPieces : public IBoardAction {
public:
    using Group = OrderedMap<BoardPosition, std::shared_ptr<Piece>>;
    OrderedMap<BoardPosition, int> Pieces;      // the type for each cell
    std::function<void(Group&)> LogicCallback;  // may take pieces out: these are neither told of nor shown
    std::function<void()> OnSuccessEvent;
    bool PerformAction(BoardController& board) override;
};

// Pieces leave at once, and are shown shrinking into one cell.
class CollapsePieceToAction : public IBoardAction {
public:
    BoardPosition To;
    std::vector<BoardPosition> Positions;
    std::shared_ptr<IBoardAction> OnCompleteAction;  // queued when all has been shown
    std::function<void()> OnComplete;
    std::function<std::string(int pieceType)> AnimationResourceSearch;
    bool PerformAction(BoardController& board) override;

private:
    std::vector<BoardPosition> GetPositionsIncludeMask(const BoardController& board) const;
};
