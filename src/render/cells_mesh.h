// Creates the ground of an island as a single mesh: a quad for each tile, and an outline around each group of tiles
// with `has_outline`. Cells are `size` apart, x to the right and y up.
#pragma once
#include <functional>
#include "core/board_position.h"
#include "engine/draw/renderers.h"

// Sprites of a tile. If one is null, its quad is left out.
struct CellTile {
    // `chess`: replaces `sprite` in cells where x + y is even.
    std::shared_ptr<const Sprite> sprite, chess;
    std::shared_ptr<const Sprite> outline[4][5];  // In the order of CellsMesh::kOutline.
    bool has_outline = false;
    // Sprites that cover the gap to the neighbour on the left or below, if both tiles have an outline.
    std::shared_ptr<const Sprite> bridge_left, bridge_below;
};

class CellsMesh {
public:
    // Last part of the outline sprites' names. Rows: upper, lower, left and right side of a cell. In each row: the
    // straight bar, the inner corners at its start and end, the outer corners at its start and end.
    static const std::string_view kOutline[4][5];

    // Returns null if nothing is drawn in the cell.
    using TileAt = std::function<const CellTile*(int x, int y)>;
    // `scale`: above 1, the quads are larger than their cells and overlap.
    std::shared_ptr<Mesh> Generate(int width, int height, float size, const TileAt& tile, float scale = 1);

    // For each quad of the cell: the index of its first colour in Mesh::colors. Each quad has four colours. Quads of
    // the outline aren't included.
    const std::vector<std::size_t>& GetColorsIndexes(int x, int y) const;

private:
    std::vector<std::vector<std::size_t>> colors_;
    int height_ = 0;
};
