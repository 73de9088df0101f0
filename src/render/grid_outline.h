// Lines along the borders of areas of cells, in the plane of the grid: a strip for each side of a cell, and a piece
// where several meet.
#pragma once
#include <vector>
#include "core/board_position.h"
#include "engine/draw/renderers.h"

struct GridArea {
    std::vector<BoardPosition> cells;
    bool is_open = false;  // no line runs along it: those of others fade out there
};

struct GridLine {
    std::shared_ptr<const Sprite> strip, corner2, corner3,
        corner4;         // where so many strips meet; a missing one is left out
    float width = 0.5F;  // in cells, as all of the mesh
};

std::shared_ptr<Mesh> OutlineOf(int width, int height, const std::vector<GridArea>& areas, const GridLine& line);
