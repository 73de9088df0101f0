// The ground of a field as one mesh: a quad for each cell with a picture, and an outline around every region of tiles
// that have one. Cells lie in the plane of the grid, `size` apart; x to the right, y up.
#pragma once
#include <functional>
#include "core/board_position.h"
#include "engine/draw/renderers.h"

// What a cell is drawn with. Sprites that are missing leave their quads out.
struct CellTile {
    std::shared_ptr<const Sprite> sprite, chess;  // chess: where x + y is even
    std::shared_ptr<const Sprite> outline[4][5];  // as in CellsMesh::kOutline
    bool has_outline = false;
    std::shared_ptr<const Sprite> bridge_left, bridge_below;  // across the edge to an outlined neighbour there
};

class CellsMesh {
public:
    // How the names of the outline's sprites end. Sides: upper, lower, left, right; of each: the bar, the pieces at its
    // start and end that bend around a cell beyond it, and those that bend around the corner of its own cell.
    static const std::string_view kOutline[4][5];

    // `tile` answers none for cells off the board.
    using TileAt = std::function<const CellTile*(int x, int y)>;
    std::shared_ptr<Mesh> Generate(int width, int height, float size, const TileAt& tile, float scale = 1);

    // The first colour of each quad of a cell: quads have four.
    const std::vector<std::size_t>& GetColorsIndexes(int x, int y) const;

private:
    std::vector<std::vector<std::size_t>> colors_;
    int height_ = 0;
};
