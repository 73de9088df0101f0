// A board drawn from a skin of fourteen tiles: full ones like a chess board, and over them strips along its edges with
// pieces for its corners. The islands of this game are drawn by cells_mesh.h.
#pragma once
#include <functional>
#include <string_view>
#include "engine/base/ordered_map.h"
#include "engine/draw/renderers.h"

struct LayoutMeshes {
    using Skin = OrderedMap<std::string, std::string>;  // sprites by the name of their tile: "cell_tile_full_0" ...
    struct Look {
        float Border = 0.2F;  // width of the strips
        float Inward = 0;     // how far they are moved over their own cells
    };
    static constexpr Look kBoard{0.2F, 0}, kCustom{0.2F, 0.05F};

    std::shared_ptr<Mesh> Fill, Border;
    // Cells are 1 apart. None, told in the log, where the skin lacks a tile that is needed.
    static std::optional<LayoutMeshes> Build(int width, int height, const std::function<bool(int x, int y)>& has,
                                             const Skin& skin, Look look = kBoard);
    SceneObject& Show(SceneObject& parent) const;  // "Fill", and in it "Border"
};
