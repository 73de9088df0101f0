#include "render/layout_meshes.h"

namespace {
constexpr int kFillOrder = -2, kBorderOrder = -1;
}

std::optional<LayoutMeshes> LayoutMeshes::Build(int width, int height, const std::function<bool(int x, int y)>& has,
                                                const Skin& skin, Look look) {
    LayoutMeshes made{New<Mesh>(), New<Mesh>()};
    bool complete = true;
    const auto add = [&](Mesh& mesh, const char* tile, Rect box) {
        const auto found = skin.find(tile);
        const auto sprite = found == skin.end() ? nullptr : Sprites::Get(found->second);
        if (sprite) return mesh.AddQuad(box, sprite, sprite->uv);
        if (std::exchange(complete, false))
            LogBook::Error(std::string("The board's skin has no picture for the tile ") + tile);
    };
    const float w = look.Border, e = look.Inward;
    // How much a strip is shortened at one end. `side`, `diagonal`: true if there is a cell beyond this end, on the
    // same side of the strip as the current cell, and on the other side.
    const auto inset = [&](bool side, bool diagonal) { return side != diagonal ? 0 : side ? w - e : w + e; };

    for (int column = 0; column < width && complete; ++column)
        for (int row = 0; row < height && complete; ++row) {
            const auto there = [&](int dx, int dy) { return has(column + dx, row + dy); };
            const bool here = there(0, 0), l = there(-1, 0), r = there(1, 0), t = there(0, 1), b = there(0, -1);
            const bool bl = there(-1, -1), br = there(1, -1), tl = there(-1, 1), tr = there(1, 1);
            const auto x = static_cast<float>(column), y = static_cast<float>(row);
            if (here)
                add(*made.Fill, (column + row) % 2 == 0 ? "cell_tile_full_1" : "cell_tile_full_0",
                    {x, y, x + 1, y + 1});
            // Where the strips on the four sides begin: x for the left and right one, y for the lower and upper one.
            const float left = x - w + e, low = y - w + e, right = x + 1 - e, high = y + 1 - e;
            const struct {
                bool drawn;
                const char* tile;
                Rect box;
            } kPieces[] = {
                {here && !l, "cell_tile_00", {left, y + inset(b, bl), left + w, y + 1 - inset(t, tl)}},
                {here && !r, "cell_tile_01", {right, y + inset(b, br), right + w, y + 1 - inset(t, tr)}},
                {here && !b, "cell_tile_02", {x + inset(l, bl), low, x + 1 - inset(r, br), low + w}},
                {here && !t, "cell_tile_03", {x + inset(l, tl), high, x + 1 - inset(r, tr), high + w}},
                {!bl && l && b, "cell_tile_10", {left, low, left + w, low + w}},
                {!b && bl && here, "cell_tile_20", {x - e, low, x - e + w, low + w}},
                {!t && tl && here, "cell_tile_30", {x - e, high, x - e + w, high + w}},
                {!l && bl && here, "cell_tile_40", {left, y - e, left + w, y - e + w}},
                {here && !l && !b && !bl, "cell_tile_11", {left, low, left + 2 * w, low + 2 * w}},
                {here && !l && !tl && !t, "cell_tile_14", {left, high - w, left + 2 * w, high + w}},
                {here && !r && !tr && !t, "cell_tile_13", {right - w, high - w, right + w, high + w}},
                {here && !r && !br && !b, "cell_tile_12", {right - w, low, right + w, low + 2 * w}},
            };
            for (const auto& piece : kPieces)
                if (piece.drawn) add(*made.Border, piece.tile, piece.box);
        }
    return complete ? std::optional(std::move(made)) : std::nullopt;
}

SceneObject& LayoutMeshes::Show(SceneObject& parent) const {
    const auto add = [](SceneObject& to, const char* name, const std::shared_ptr<Mesh>& mesh, int order) {
        auto* object = to.AddChild(name);
        auto* renderer = object->Add<MeshRenderer>();
        renderer->SetMesh(mesh);
        renderer->SetSortingOrder(order);
        return object;
    };
    auto* fill = add(parent, "Fill", Fill, kFillOrder);
    add(*fill, "Border", Border, kBorderOrder);
    return *fill;
}
