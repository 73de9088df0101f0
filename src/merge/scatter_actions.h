// Actions that put pieces on free cells around a source, out of which they jump. The cells are locked while they fly.
#pragma once
#include <functional>
#include <optional>
#include "board/board_actions.h"
#include "board/piece.h"
#include "core/board_position.h"
#include "engine/base/ordered_map.h"

class BoardElementView;

// What a piece holds: onto cells next to their like, as far as there are any.
class ScatterPiecesAction : public IBoardAction {
public:
    using Pieces_ = OrderedMap<int, int>;  // how many of each type

    explicit ScatterPiecesAction(Handle<Piece> source, Pieces_ pieces) : Source(source), Pieces(std::move(pieces)) {}
    Handle<Piece> Source;
    Pieces_ Pieces;
    bool IsTargetReplace = false;  // the first of them take the place of the source, once there is room for the others
    bool IsRetired = false;        // the source: it goes with another effect
    bool RewardEffect = false;
    Later<> OnNoRoom;                                                   // and nothing has changed
    Later<const Pieces_&, const std::vector<BoardPosition>&> OnPlaced;  // in the board step: what is to come, and where
    Later<const Pieces_&> OnLanded;                                     // what is left; the source still stands there
    bool PerformAction(BoardController& board) override;
};

// Gifts and what was bought: as near as there is room, or next to their like.
class EjectionPieceAction : public IBoardAction {
public:
    using Pieces_ = OrderedMap<int, int>;

    std::optional<BoardPosition> From;
    std::function<std::optional<BoardPosition>()> GetFrom;  // asked where there is no From
    Handle<BoardElementView> BoardElement;                  // that hangs above there and throws them; none: the piece
    Pieces_ Pieces;
    bool IsNextToLike = false;
    std::function<std::string(int pieceType)> AnimationResourceSearch;       // none: as the table of effects says
    std::function<void(const std::vector<BoardPosition>& where)> OnSuccess;  // in the board step
    std::function<void(const Pieces_& rest)> OnNoRoom;                       // for these; before OnSuccess
    std::function<void()> OnComplete;                                        // they have landed
    bool PerformAction(BoardController& board) override;
};

// One piece for each of these cells.
class ReproductionPieceAction : public IBoardAction {
public:
    BoardPosition From;
    Handle<BoardElementView> BoardElement;  // as above
    int PieceTypeId = 0;
    std::vector<BoardPosition> Positions;
    std::function<std::string(int pieceType)> AnimationResourceSearch;
    std::function<void()> OnComplete;
    bool PerformAction(BoardController& board) override;
};
