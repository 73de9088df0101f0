// Tests the search for patterns on boards that are drawn as text: equal digits are equal pieces, '.' is an empty cell.
// The results are written as text, too: "R5" is a row of five, C a column, S a square, and "X5@11" a crossing at cell
// 1,1.
#include "merge/match_patterns.h"
#include <gtest/gtest.h>

namespace {
PatternBoard Drawn(const std::vector<std::string>& rows) {  // The upper row comes first.
    const auto at = [rows](BoardPosition p) {
        return rows[rows.size() - 1 - static_cast<std::size_t>(p.Y)][static_cast<std::size_t>(p.X)];
    };
    return {static_cast<int>(rows[0].size()), static_cast<int>(rows.size()), 1,
            [at](auto p) { return at(p) == '9' ? 1000101 : 100 + at(p) - '0'; }, [at](auto p) { return at(p) != '.'; }};
}
std::string Found(const PatternBoard& board) {
    std::string text;
    for (const auto& match : board.Matches()) {
        text += "RCSX"[static_cast<int>(match.Shape)] + std::to_string(match.Points.size());
        if (match.Cross) text += "@" + std::to_string(match.Cross->X) + std::to_string(match.Cross->Y);
        text += ' ';
    }
    return text;
}
}  // namespace

TEST(MatchPatterns, FindRowsColumnsCrossingsAndSquares) {
    const struct {
        std::vector<std::string> board;
        const char* found;
    } kCases[] = {
        {{"11111"}, "R5 "},
        {{"11.11"}, ""},
        {{"22111"}, "R3 "},
        {{"99999"}, ""},  // '9' stands for a piece type of the game: the search ignores these.
        {{"010", "111", "213"}, "X5@11 "},
        {{"1213", "1111", "1213"}, "X6@01 C3 "},
        // The row of three overlaps the square, so it is left out.
        {{"1110", "1123"}, "S4 "},
        {{"1111", "1123"}, "R4 S4 "},
        {{"1111", "1111"}, "R4 R4 S4 S4 "},
    };
    for (const auto& [board, found] : kCases) EXPECT_EQ(Found(Drawn(board)), found) << Drawn(board).Text();
    EXPECT_EQ(Drawn({"12", "34"}).Text(), "matrix\n101; 102; \n103; 104; \n");
    EXPECT_EQ(Drawn({"12", "1."}).RandomPoints(101, 101, 9).size(), 2U);
    EXPECT_EQ(Drawn({"11", "11"}).RandomPoints(101, 101, 3).size(), 3U);
}
