// Finds rows, columns, crossings and squares of equal pieces, as a match-three game does. This game doesn't use it: its
// pieces merge by merge_rule.h, and none has a type or component that counts here.
#pragma once
#include <functional>
#include "board/board_definition.h"
#include "board/piece.h"
#include "core/board_position.h"

class BoardLogicComponent;

class MatchableCorePieceComponent : public Component<MatchableCorePieceComponent> {
public:
    virtual bool IsMatchable(BoardPosition /*at*/) const { return true; }
};

struct PatternMatch {
    enum class Kind { Row, Column, Square, Crossing };
    Kind Shape;
    Cells Points{};                        // Without duplicates.
    std::vector<PatternMatch> Parts{};     // Only for a crossing: its row and column.
    std::optional<BoardPosition> Cross{};  // Only for a crossing: the cell where both meet.
};

struct PatternBoard {
    // Only pieces with a type from kFirstType to kLastType count. A row or column needs at least kLeast of them.
    static constexpr int kFirstType = 100, kLastType = 199, kLeast = 3;
    int Width = 0, Height = 0, Layer = BoardLayer::Piece;
    std::function<int(BoardPosition)> Type;
    std::function<bool(BoardPosition)> IsMatchable;

    static PatternBoard Of(const BoardLogicComponent& board);

    std::vector<PatternMatch> Rows() const { return Runs(PatternMatch::Kind::Row); }
    std::vector<PatternMatch> Columns() const { return Runs(PatternMatch::Kind::Column); }
    std::vector<PatternMatch> Squares() const;  // Each of 2 x 2 cells; they don't overlap.
    // A row and the first column that crosses it become one crossing. Runs of three that overlap a square are left out.
    std::vector<PatternMatch> Matches() const;
    // Up to `count` random cells with matchable pieces of these types, `toType` included. `ignore` returns true for
    // cells to leave out.
    Cells RandomPoints(int fromType, int toType, std::size_t count,
                       const std::function<bool(BoardPosition)>& ignore = {}) const;
    std::string Text() const;  // The types as a table, upper row first.

private:
    std::vector<PatternMatch> Runs(PatternMatch::Kind shape) const;
    bool Alike(BoardPosition a, BoardPosition b) const;
};
