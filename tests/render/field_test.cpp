#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "engine/draw/sprites.h"
#include "render/cells_mesh.h"
#include "render/field_borders.h"

namespace {
using testing::ElementsAre;
using Names = std::vector<std::string>;

// Returns the names of the border pieces at one cell. `rows`: the tiles, the upper row first.
Names BordersAt(int x, int y, const std::vector<std::vector<int>>& rows) {
    const int width = static_cast<int>(rows[0].size()), height = static_cast<int>(rows.size());
    Names names;
    for (const auto& piece : BordersOf(width, height, [&](int tx, int ty) {
             const bool inside = tx >= 0 && ty >= 0 && tx < width && ty < height;
             return inside ? rows[static_cast<std::size_t>(height - 1 - ty)][static_cast<std::size_t>(tx)] : -1;
         }))
        if (piece.at == BoardPosition{x, y, 0}) names.push_back(piece.name.substr(6));
    return names;
}

TEST(CellsMesh, BridgesJoinOutlinedNeighbours) {
    CellTile tile;
    tile.has_outline = true;
    tile.bridge_left = tile.bridge_below = std::make_shared<Sprite>();
    CellsMesh cells;
    const auto mesh = cells.Generate(2, 2, 1, [&](int, int) { return &tile; });
    EXPECT_EQ(mesh->colors.size(), 5 * 4U) << "two to the left, two down, and one over the corner";
    EXPECT_EQ(cells.GetColorsIndexes(0, 0).size(), 0U);
    EXPECT_EQ(cells.GetColorsIndexes(0, 1).size(), 2U);
}

TEST(FieldBorders, FollowTheHeightsOfTheGround) {
    const int w = 10, low = 100, high = 200;
    EXPECT_EQ(BordersAt(1, 1, {{w, w, w}, {w, low, w}, {w, w, w}}),
              (Names{"Top0Short", "Right0Short", "Bottom0", "Left0", "TopRightOuterCorner0", "TopLeftOuterCorner0",
                     "BottomRightOuterCorner0", "BottomLeftOuterCorner0"}));
    const auto tower = [&](int upper, int lower) {
        return std::vector<std::vector<int>>{{w, w, w, w}, {w, upper, w, w}, {w, lower, w, w}, {w, w, w, w}};
    };
    EXPECT_EQ(BordersAt(1, 2, tower(high, low)),
              (Names{"Top0Short", "Right0Short", "Bottom1", "TopRightOuterCorner1", "BottomRightOuterCorner1"}));
    EXPECT_EQ(BordersAt(1, 1, tower(high, low)),
              (Names{"WallRight1", "Top0Short", "Bottom0", "Left0", "TopLeftOuterCorner0", "BottomLeftOuterCorner0"}));
    EXPECT_EQ(BordersAt(1, 2, tower(low, high)), (Names{"FallLeft1", "Top0Short", "Right0Short", "Bottom0",
                                                        "TopRightOuterCorner0", "BottomRightOuterCorner0"}));
    EXPECT_EQ(BordersAt(1, 1, tower(low, high)),
              (Names{"Top0", "Bottom1", "Left1", "TopLeftOuterCorner1", "BottomLeftOuterCorner1"}));
}

TEST(FieldBorders, GetTheSameRandomDecorationsEveryTime) {
    const std::vector<BorderPiece> borders(40, {"BorderTop0", {1, 1, 0}});
    const auto grown = WithAddons(borders, {{{"BorderTop0", {"Reed", "", "Stone"}}, {"BorderLeft0", {"Shell"}}}, 5});
    const auto count = [&](const char* name) { return std::ranges::count(grown, name, &BorderPiece::name); };
    EXPECT_TRUE(count("Reed") > 5 && count("Stone") > 5 && count("Reed") + count("Stone") < 35);
    EXPECT_EQ(count("Shell"), 0);
    EXPECT_EQ(grown, WithAddons(borders, {{{"BorderTop0", {"Reed", "", "Stone"}}}, 5})) << "the same every time";
}

// The expected number of quads is a sum: cells, straight edges, halves of outer corners, halves of inner corners.
TEST(CellsMesh, DrawsOutlinesOnlyAtEdgesWithoutANeighbour) {
    CellTile grass;
    grass.sprite = std::make_shared<Sprite>();
    grass.has_outline = true;
    for (auto& side : grass.outline)
        for (auto& piece : side) piece = std::make_shared<Sprite>();
    const auto quads = [&](std::vector<BoardPosition> land) {
        const auto mesh = CellsMesh().Generate(4, 4, 2, [&](int x, int y) {
            return std::ranges::find(land, BoardPosition{x, y, 0}) == land.end() ? nullptr : &grass;
        });
        return mesh->points.size() / 4;
    };
    EXPECT_EQ(quads({{1, 1, 0}}), 1 + 4 + 8) << "four bars, eight halves of corners";
    EXPECT_EQ(quads({{1, 1, 0}, {2, 1, 0}}), 2 + 6 + 8) << "none between them";
    EXPECT_EQ(quads({{1, 1, 0}, {2, 1, 0}, {1, 2, 0}}), 3 + 8 + 10 + 2) << "and two in the inner corner";
}
}  // namespace
