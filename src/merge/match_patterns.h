// Runs, crossings and squares of like pieces, the way games read a board in which neighbours are swapped. Here pieces
// merge by merge_rule.h; no piece of this game is of a type that counts, or bears the component that it takes.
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
    Cells Points{};                        // each once
    std::vector<PatternMatch> Parts{};     // of a crossing: its row and its column
    std::optional<BoardPosition> Cross{};  // where they meet
};

struct PatternBoard {
    static constexpr int kFirstType = 100, kLastType = 199, kLeast = 3;  // of a run
    int Width = 0, Height = 0, Layer = BoardLayer::Piece;
    std::function<int(BoardPosition)> Type;
    std::function<bool(BoardPosition)> IsMatchable;

    static PatternBoard Of(const BoardLogicComponent& board);

    std::vector<PatternMatch> Rows() const { return Runs(PatternMatch::Kind::Row); }
    std::vector<PatternMatch> Columns() const { return Runs(PatternMatch::Kind::Column); }
    std::vector<PatternMatch> Squares() const;  // of four cells, none in two of them
    // A row and the first column that crosses it become one; squares take the place of short runs that touch them.
    std::vector<PatternMatch> Matches() const;
    // Some cells with pieces from one type to another that bear none of these components.
    Cells RandomPoints(int fromType, int toType, std::size_t count,
                       const std::function<bool(BoardPosition)>& ignore = {}) const;
    std::string Text() const;  // the types, the upper row first

private:
    std::vector<PatternMatch> Runs(PatternMatch::Kind shape) const;
    bool Alike(BoardPosition a, BoardPosition b) const;
};
