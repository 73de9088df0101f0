#include "render/grid_outline.h"
#include <gtest/gtest.h>

namespace {
using Cells = std::vector<BoardPosition>;
struct Lines {
    int strips = 0, corners = 0, faded = 0;  // `faded`: ends of strips that fade out.
    friend bool operator==(const Lines&, const Lines&) = default;
};
void PrintTo(const Lines& lines, std::ostream* out) {
    *out << lines.strips << " strips, " << lines.corners << " corners, " << lines.faded << " faded ends";
}
Lines Draw(const std::vector<GridArea>& areas) {
    const auto strip = std::make_shared<Sprite>(), corner = std::make_shared<Sprite>();
    corner->uv = {0.5F, 0.5F, 1, 1};
    const auto mesh = OutlineOf(9, 9, areas, {strip, corner, corner, corner});
    Lines lines;
    for (std::size_t i = 0; i < mesh->points.size(); i += 4) {
        (mesh->uvs[i].x > 0 ? lines.corners : lines.strips)++;
        lines.faded += (mesh->colors[i].a == 0) + (mesh->colors[i + 2].a == 0);
    }
    return lines;
}
}  // namespace

TEST(GridOutline, SurroundsAreasAndFadesOutTowardsOpenOnes) {
    const Cells one{{4, 4}}, next{{5, 4}}, both{{4, 4}, {5, 4}};
    EXPECT_EQ(Draw({{one}}), (Lines{4, 4, 0}));
    EXPECT_EQ(Draw({{both}}), (Lines{6, 4, 0}));
    EXPECT_EQ(Draw({{one}, {next}}), (Lines{7, 6, 0})) << "with a line between them";
    EXPECT_EQ(Draw({{both, true}, {both}}), (Lines{0, 0, 0}));
    EXPECT_EQ(Draw({{next, true}, {one}}), (Lines{3, 2, 2}));
}
