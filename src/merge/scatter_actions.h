// Actions that throw new pieces out of a source onto free cells nearby. The cells are locked until the pieces land.
#pragma once
#include <functional>
#include <optional>
#include "board/board_actions.h"
#include "board/piece.h"
#include "core/board_position.h"
#include "engine/base/ordered_map.h"

class BoardElementView;

// Throws out what a piece holds. Each piece lands next to others of its type, if there is room.
class ScatterPiecesAction : public IBoardAction {
public:
    using Pieces_ = OrderedMap<int, int>;  // The number of pieces of each type.

    explicit ScatterPiecesAction(Handle<Piece> source, Pieces_ pieces) : Source(source), Pieces(std::move(pieces)) {}
    Handle<Piece> Source;
    Pieces_ Pieces;
    // If there is room for all pieces, the source is removed, and some of the pieces take its place.
    bool IsTargetReplace = false;
    // True if the source is a seed or bed of a crop that is no longer grown. The source then disappears with another
    // effect.
    bool IsRetired = false;
    bool RewardEffect = false;
    Later<> OnNoRoom;  // Called if no cell is free. Nothing has changed then.
    // Called during the board step, with the pieces that are still in the source and the cells of those thrown out.
    Later<const Pieces_&, const std::vector<BoardPosition>&> OnPlaced;
    // Called when the pieces have landed, with those that found no room. The source is still on the board.
    Later<const Pieces_&> OnLanded;
    bool PerformAction(BoardController& board) override;
};

// Throws out gifts and bought pieces. They land on free cells nearby or, if `IsNextToLike` is true, next to others of
// their type.
class EjectionPieceAction : public IBoardAction {
public:
    using Pieces_ = OrderedMap<int, int>;

    std::optional<BoardPosition> From;
    std::function<std::optional<BoardPosition>()> GetFrom;  // Returns the source's cell. Called if `From` is empty.
    // The view that throws the pieces, such as an air ship. Null: the piece at `From`.
    Handle<BoardElementView> BoardElement;
    Pieces_ Pieces;
    bool IsNextToLike = false;
    // The effect for each piece type. Empty: OnMultiSpawn in the table of effects.
    std::function<std::string(int pieceType)> AnimationResourceSearch;
    std::function<void(const std::vector<BoardPosition>& where)> OnSuccess;  // Called during the board step.
    std::function<void(const Pieces_& rest)> OnNoRoom;                       // Called before OnSuccess.
    std::function<void()> OnComplete;                                        // Called when the pieces have landed.
    bool PerformAction(BoardController& board) override;
};

// Throws a piece of the same type onto each of the given cells.
class ReproductionPieceAction : public IBoardAction {
public:
    BoardPosition From;
    Handle<BoardElementView> BoardElement;  // The view that throws the pieces. Null: the piece at `From`.
    int PieceTypeId = 0;
    std::vector<BoardPosition> Positions;
    std::function<std::string(int pieceType)> AnimationResourceSearch;
    std::function<void()> OnComplete;
    bool PerformAction(BoardController& board) override;
};
