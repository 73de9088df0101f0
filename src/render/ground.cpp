#include "render/ground.h"
#include "board/board_definition.h"
#include "render/board_tiles.h"
#include "render/cells_mesh.h"

std::shared_ptr<Mesh> GroundMesh(const std::string& field, const BoardDefinitionComponent& board,
                                 const std::function<int(int x, int y)>& tile, const GroundLook& look) {
    OrderedMap<int, CellTile> tiles;
    for (const auto& [id, def] : BoardTiles::GetDefs()) {
        if (def.SpriteName.empty()) continue;
        const std::string name = field + "_" + std::string(def.SpriteName);
        auto& kind = tiles[id];
        kind.sprite = Sprites::Get(name);
        kind.chess = Sprites::Get(field + "_" + std::string(def.SpriteNameChess));
        kind.has_outline = def.HasOutline;
        if (look.has_connectors) kind.bridge_left = kind.bridge_below = kind.sprite;
        for (std::size_t side = 0; side < 4; ++side)
            for (std::size_t piece = 0; piece < 5; ++piece)
                kind.outline[side][piece] = Sprites::Get(name + "_" + std::string(CellsMesh::kOutline[side][piece]));
    }
    const auto look_at = [&](int x, int y) -> const CellTile* {
        const auto kind = tiles.find(tile(x, y));
        return kind == tiles.end() ? nullptr : &kind->second;
    };
    return CellsMesh().Generate(board.Width, board.Height, board.UnitSize, look_at, look.tile_scale);
}
