#include "render/board_tiles.h"

const OrderedMap<int, BoardTileDef>& BoardTiles::GetDefs() {
    static const auto defs = [] {
        OrderedMap<int, BoardTileDef> all;
        all[-1] = {.IsLock = true};
        all[WATER_TILE_ID] = all[20] = {.IsLock = true, .IsHeightDifference = true};
        all[21] = {.Height = 1, .IsLock = true, .IsHeightDifference = true};
        constexpr std::string_view kinds[][2] = {{"tile_grass_1", "tile_grass_2"},
                                                 {"tile_sand_1", "tile_sand_2"},
                                                 {"tile_clay_1", "tile_clay_2"},
                                                 {"tile_foliage_1", "tile_foliage_2"}};
        for (int height = 0; height < 3; ++height)
            for (int kind = 0; kind < 4; ++kind)
                all[100 * (height + 1) + kind] = {.Height = height,
                                                  .HasOutline = true,
                                                  .SpriteName = kinds[kind][0],
                                                  .SpriteNameChess = kinds[kind][1]};
        return all;
    }();
    return defs;
}
