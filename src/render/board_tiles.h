// Types of ground tiles, by id: height, sprites, and whether pieces can be placed there.
#pragma once
#include <string_view>
#include "engine/base/ordered_map.h"

struct BoardTileDef {
    int Height = 0;                   // Level of the ground.
    bool IsLock = false;              // No pieces can be placed here.
    bool IsHeightDifference = false;  // Water or a step between two levels. Outlines of fogs end here.
    bool HasOutline = false;
    // Sprite names, without the island's name in front. `SpriteNameChess`: for cells where x + y is even.
    std::string_view SpriteName{}, SpriteNameChess{};
};

namespace BoardTiles {
inline constexpr int WATER_TILE_ID = 10;
const OrderedMap<int, BoardTileDef>& GetDefs();
}  // namespace BoardTiles
