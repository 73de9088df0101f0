#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "core/board_position.h"

namespace {
using testing::ElementsAre;
using P = BoardPosition;

TEST(BoardPosition, NeighboursHaveAFixedOrder) {
    EXPECT_THAT(P(3, 4, 1).Neighbors(), ElementsAre(P(2, 4, 1), P(3, 5, 1), P(4, 4, 1), P(3, 3, 1)));
    EXPECT_THAT(P(0, 0).NeighborsFor(40, 40), ElementsAre(P(1, 0), P(0, 1)));
    EXPECT_THAT(P(39, 39).NeighborsFor(40, 40), ElementsAre(P(38, 39), P(39, 38)));
    EXPECT_FALSE(P(2, 3, 0).IsNeighbor({2, 3, 1}));
    EXPECT_TRUE(P(2, 3, 0).IsDiagonalNeighbor({2, 3, 1}));
    EXPECT_EQ(P(0, 0, 1).NextTo({3, 1, 1}), P(1, 1, 1));
}

TEST(BoardPosition, RectanglesAndLinesContainTheRightCells) {
    EXPECT_THAT(P::GetRect({1, 1, 1}, 2, 2), ElementsAre(P(1, 1, 1), P(1, 2, 1), P(2, 1, 1), P(2, 2, 1)));
    EXPECT_THAT(P::GetLine({1, 1}, -2), ElementsAre(P(1, 1)));
    EXPECT_EQ(P::GetLineInCenter({0, 5}, 4).front(), P(0, 3));
    EXPECT_EQ(P::GetLineInCenter({0, 5}, 5).back(), P(0, 7));
    EXPECT_THAT(P::GetRectInCenterForArea({0, 0}, 3, 3, 40, 40, false), ElementsAre(P(0, 1), P(1, 0), P(1, 1)));
    EXPECT_EQ(P::GetCenter({{0, 0}, {1, 3}}), P(0, 2));  // Halves are rounded to the even number.
    EXPECT_EQ(P::GetCenter({{2000000000, 7}, {2000000000, 7}}), P(2000000000, 7));  // Invalid data: no overflow.
}

TEST(BoardPosition, FindsTheNearestOfSeveralPositions) {
    const std::vector<P> others{{2, 0}, {0, 2}, {5, 5}};
    EXPECT_EQ(P::Zero.GetImmediate(others, 4.0f), P(0, 2));
    EXPECT_EQ(P::Zero.GetImmediate(others, 3.0f), P::Zero);
    EXPECT_THAT(P(5, 4).GetImmediate(others, {{0, 2}}, std::size_t{5}), ElementsAre(P(5, 5), P(2, 0)));
}

TEST(BoardPosition, ReadsWhatItWrites) {
    EXPECT_EQ(P(12, 0, 1).ToSaveString(), "12,0,1");
    const std::pair<const char*, P> texts[] = {
        {"3,4,1", {3, 4, 1}}, {",,3,,4", {3, 4, 0}}, {"4,x,9", {4, 0, 0}}, {" -1 , +2", {-1, 2, 0}}, {"", {}},
        {"99999999999,1", {}}};
    for (const auto& [text, position] : texts) EXPECT_EQ(P::Parse(text), position) << text;

    std::u16string record;
    P(70000, 5, 1).SerializeTo2Chars(record);
    P(-1, 3, 2).SerializeTo3Chars(record);
    std::size_t at = 0;
    EXPECT_EQ(P::Parse(record, at, 2, 1), P(4464, 5, 1));
    EXPECT_EQ(P::Parse(record, at, 3), P(65535, 3, 2));
    EXPECT_THROW(P::Parse(record, at, 1), std::out_of_range);
    EXPECT_EQ(at, 5u);
}
}  // namespace
