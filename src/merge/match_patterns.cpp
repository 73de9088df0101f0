#include "merge/match_patterns.h"
#include <algorithm>
#include "board/board_logic.h"
#include "engine/base/holds.h"
#include "engine/system/random.h"

using enum PatternMatch::Kind;

namespace {
bool Overlap(const PatternMatch& a, const PatternMatch& b) {
    return std::ranges::any_of(a.Points, [&](auto p) { return Holds(b.Points, p); });
}
PatternMatch Joined(const PatternMatch& row, const PatternMatch& column, BoardPosition cross) {
    PatternMatch both{Crossing, row.Points, {row, column}, cross};
    for (const auto& p : column.Points)
        if (p != cross) both.Points.push_back(p);
    return both;
}
}  // namespace

PatternBoard PatternBoard::Of(const BoardLogicComponent& board) {
    return {board.Width(), board.Height(), BoardLayer::Piece,
            [&board](BoardPosition p) { return board.GetElementTypeAt(p); },
            [&board](BoardPosition p) {
                const auto piece = board.GetPieceAt(p);
                const auto core = piece ? piece->GetComponent<MatchableCorePieceComponent>() : nullptr;
                return core && !board.IsLockedCell(p) && core->IsMatchable(p);
            }};
}

bool PatternBoard::Alike(BoardPosition a, BoardPosition b) const {
    const int type = Type(a);
    return type == Type(b) && type >= kFirstType && type <= kLastType && IsMatchable(a) && IsMatchable(b);
}

std::vector<PatternMatch> PatternBoard::Runs(PatternMatch::Kind shape) const {
    std::vector<PatternMatch> found;
    const bool row = shape == Row;
    const int lines = row ? Height : Width, length = row ? Width : Height;
    for (int line = 0; line < lines; ++line) {
        const auto at = [&](int i) { return row ? BoardPosition{i, line, Layer} : BoardPosition{line, i, Layer}; };
        for (int start = 0, end = 0; start < length; start = end) {
            for (end = start + 1; end < length && Alike(at(end - 1), at(end));) ++end;
            if (end - start < kLeast) continue;
            auto& match = found.emplace_back(shape);
            for (int i = start; i < end; ++i) match.Points.push_back(at(i));
        }
    }
    return found;
}

std::vector<PatternMatch> PatternBoard::Squares() const {
    std::vector<PatternMatch> found;
    Cells used;
    for (int y = 0; y + 1 < Height; ++y)
        for (int x = 1; x < Width; ++x) {
            const Cells block{{x - 1, y, Layer}, {x - 1, y + 1, Layer}, {x, y, Layer}, {x, y + 1, Layer}};
            if (!std::ranges::all_of(block, [&](auto p) { return Alike(block[0], p) && !Holds(used, p); })) continue;
            found.push_back({Square, block});
            used.insert(used.end(), block.begin(), block.end());
        }
    return found;
}

std::vector<PatternMatch> PatternBoard::Matches() const {
    constexpr std::size_t kShort = 3;
    std::vector<PatternMatch> found, alone;
    auto columns = Columns();
    for (const auto& row : Rows()) {
        const auto column = std::ranges::find_if(columns, [&](auto& other) { return Overlap(row, other); });
        if (column == columns.end()) {
            alone.push_back(row);
            continue;
        }
        const auto cross = std::ranges::find_if(row.Points, [&](auto p) { return Holds(column->Points, p); });
        found.push_back(Joined(row, *column, *cross));
        columns.erase(column);
    }
    found.insert(found.end(), alone.begin(), alone.end());
    found.insert(found.end(), columns.begin(), columns.end());
    const auto squares = Squares();
    std::erase_if(found, [&](auto& match) {
        return match.Points.size() <= kShort &&
               std::ranges::any_of(squares, [&](auto& square) { return Overlap(match, square); });
    });
    found.insert(found.end(), squares.begin(), squares.end());
    return found;
}

Cells PatternBoard::RandomPoints(int fromType, int toType, std::size_t count,
                                 const std::function<bool(BoardPosition)>& ignore) const {
    Cells cells;
    for (int x = 0; x < Width; ++x)
        for (int y = 0; y < Height; ++y) {
            const BoardPosition p{x, y, Layer};
            if (IsMatchable(p) && Type(p) >= fromType && Type(p) <= toType && !(ignore && ignore(p)))
                cells.push_back(p);
        }
    Random::Shared().Shuffle(cells);
    if (cells.size() > count) cells.resize(count);
    return cells;
}

std::string PatternBoard::Text() const {
    std::string text = "matrix\n";
    for (int y = Height - 1; y >= 0; --y) {
        for (int x = 0; x < Width; ++x) {
            auto type = std::to_string(Type({x, y, Layer}));
            type.resize(std::max<std::size_t>(type.size(), 3), '#');
            text += type + "; ";
        }
        text += '\n';
    }
    return text;
}
