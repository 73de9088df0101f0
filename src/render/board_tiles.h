// The tiles that fields are laid out with: how high the ground is there, whether it can be built on, and its pictures.
#pragma once
#include <string_view>
#include "engine/base/ordered_map.h"

struct BoardTileDef {
    int Height = 0;                   // level of the ground
    bool IsLock = false;              // no ground to play on
    bool IsHeightDifference = false;  // a step between levels
    bool HasOutline = false;
    // Without the field's name; on cells whose x + y is odd, and even.
    std::string_view SpriteName{}, SpriteNameChess{};
};

namespace BoardTiles {
inline constexpr int WATER_TILE_ID = 10;
const OrderedMap<int, BoardTileDef>& GetDefs();
}  // namespace BoardTiles
