// Creates a mesh of lines around areas of cells, such as fogs. Each side of a cell at the border gets a strip, and each
// corner a piece that joins the strips.
#pragma once
#include <vector>
#include "core/board_position.h"
#include "engine/draw/renderers.h"

struct GridArea {
    std::vector<BoardPosition> cells;
    // True: no line is drawn around this area, and other lines fade out where they reach it.
    bool is_open = false;
};

struct GridLine {
    // `corner2`, `corner3`, `corner4`: where 2, 3 or 4 strips meet. Null: nothing is drawn there.
    std::shared_ptr<const Sprite> strip, corner2, corner3, corner4;
    float width = 0.5F;  // In cells, like the points of the mesh.
};

std::shared_ptr<Mesh> OutlineOf(int width, int height, const std::vector<GridArea>& areas, const GridLine& line);
