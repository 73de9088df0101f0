// The borders of a field: which piece of coast, wall or slope each cell needs, from the heights of the tiles around it.
#pragma once
#include <functional>
#include <string>
#include <vector>
#include "core/board_position.h"

struct BorderPiece {
    std::string name;  // without the field's
    BoardPosition at;
    friend bool operator==(const BorderPiece&, const BorderPiece&) = default;
};
std::vector<BorderPiece> BordersOf(int width, int height, const std::function<int(int x, int y)>& tile);
