// Draws a board from a skin of fourteen sprites: two for the cells, as on a chess board, and twelve for the strips
// along the edges and their corners. Islands use cells_mesh.h instead.
#pragma once
#include <functional>
#include <string_view>
#include "engine/base/ordered_map.h"
#include "engine/draw/renderers.h"

struct LayoutMeshes {
    // Sprite names, by the names of the tiles: "cell_tile_full_0" and so on.
    using Skin = OrderedMap<std::string, std::string>;
    struct Look {
        float Border = 0.2F;  // Width of the strips, in cells.
        float Inward = 0;     // How far the strips overlap their cells.
    };
    static constexpr Look kBoard{0.2F, 0}, kCustom{0.2F, 0.05F};

    std::shared_ptr<Mesh> Fill, Border;
    // Cells are 1 unit wide. Empty if the skin lacks a tile that is needed; the log has the error.
    static std::optional<LayoutMeshes> Build(int width, int height, const std::function<bool(int x, int y)>& has,
                                             const Skin& skin, Look look = kBoard);
    SceneObject& Show(SceneObject& parent) const;  // Adds an object "Fill" with a child "Border".
};
