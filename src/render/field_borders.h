// The borders of a field: which piece of coast, wall or slope each cell needs, from the heights of the tiles around it.
#pragma once
#include <functional>
#include <string>
#include <vector>
#include "core/board_position.h"
#include "engine/base/ordered_map.h"

struct BorderPiece {
    std::string name;  // without the field's
    BoardPosition at;
    friend bool operator==(const BorderPiece&, const BorderPiece&) = default;
};
// What may stand on a border piece, by that one's name; one of them does, or nothing where it is "".
struct BorderAddons {
    OrderedMap<std::string, std::vector<std::string>> names;
    int seed = 0;
};

std::vector<BorderPiece> BordersOf(int width, int height, const std::function<int(int x, int y)>& tile);
std::vector<BorderPiece> WithAddons(const std::vector<BorderPiece>& borders, const BorderAddons& addons);
