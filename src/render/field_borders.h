// Finds the border pieces of an island: the coasts, walls and slopes that each cell needs, depending on the heights of
// the tiles around it.
#pragma once
#include <functional>
#include <string>
#include <vector>
#include "core/board_position.h"
#include "engine/base/ordered_map.h"

struct BorderPiece {
    std::string name;  // Without the island's name in front, such as "BorderTop0".
    BoardPosition at;
    friend bool operator==(const BorderPiece&, const BorderPiece&) = default;
};
// Decorations on border pieces. `names`: the possible decorations for each border piece, of which one is chosen at
// random. An empty name means no decoration.
struct BorderAddons {
    OrderedMap<std::string, std::vector<std::string>> names;
    int seed = 0;
};

// `tile`: returns the tile id of a cell, see board_tiles.h. Also called for cells outside the board: return -1 for
// these.
std::vector<BorderPiece> BordersOf(int width, int height, const std::function<int(int x, int y)>& tile);
std::vector<BorderPiece> WithAddons(const std::vector<BorderPiece>& borders, const BorderAddons& addons);
