#include "render/cells_mesh.h"

namespace {
struct Side {
    int dx, dy;            // Offset of the neighbour on this side.
    int along_x, along_y;  // Direction from the start of the side to its end.
};
constexpr Side kSides[] = {{0, 1, 1, 0}, {0, -1, 1, 0}, {-1, 0, 0, 1}, {1, 0, 0, 1}};
enum { kBar, kInStart, kInEnd, kOutStart, kOutEnd };

class Builder {
public:
    Builder(Mesh& mesh, float scale) : mesh_(mesh), scale_(scale) {}

    // `from`, `to`: the visible part of the sprite along `axis` (0: x, 1: y), as fractions.
    bool Quad(const std::shared_ptr<const Sprite>& sprite, Rect box, int axis = 0, float from = 0, float to = 1) {
        if (!sprite) return false;
        Rect uv = sprite->uv;
        if (axis == 0) {
            uv.left = std::lerp(sprite->uv.left, sprite->uv.right, from);
            uv.right = std::lerp(sprite->uv.left, sprite->uv.right, to);
        } else {
            uv.bottom = std::lerp(sprite->uv.bottom, sprite->uv.top, from);
            uv.top = std::lerp(sprite->uv.bottom, sprite->uv.top, to);
        }
        const Vec2 more = box.Size() * ((scale_ - 1) / 2);
        mesh_.AddQuad(box.Grown(more.x, more.y), sprite, uv);
        return true;
    }

private:
    Mesh& mesh_;
    float scale_;
};

// Adds the outline along one side of a cell, unless the neighbour on that side has an outline, too. `outlined(dx, dy)`:
// true if the tile at this offset from the cell has an outline.
template <class Outlined>
void AddBand(Builder& builder, const Side& side, const std::shared_ptr<const Sprite> (&pieces)[5], Vec2 corner,
             float size, Outlined outlined) {
    if (outlined(side.dx, side.dy)) return;
    const float quarter = size / 4, eighth = size / 8;
    const int axis = side.along_y;
    // The area of the outline between these distances from the side's start.
    const auto band = [&](float from, float to) {
        const float out = side.dx + side.dy > 0 ? size : -quarter;
        return axis == 0 ? Rect{corner.x + from, corner.y + out, corner.x + to, corner.y + out + quarter}
                         : Rect{corner.x + out, corner.y + from, corner.x + out + quarter, corner.y + to};
    };
    float start = 0, end = 0;
    if (outlined(side.dx - side.along_x, side.dy - side.along_y)) {
        builder.Quad(pieces[kInStart], band(0, quarter));
        start = quarter;
    } else if (!outlined(-side.along_x, -side.along_y)) {
        builder.Quad(pieces[kOutStart], band(-eighth, eighth));
        start = eighth;
    }
    if (outlined(side.dx + side.along_x, side.dy + side.along_y)) {
        builder.Quad(pieces[kInEnd], band(size - quarter, size));
        end = quarter;
    } else if (!outlined(side.along_x, side.along_y)) {
        builder.Quad(pieces[kOutEnd], band(size - eighth, size + eighth));
        end = eighth;
    }
    builder.Quad(pieces[kBar], band(start, size - end), axis, start / size, 1 - end / size);
}
}  // namespace

const std::string_view CellsMesh::kOutline[4][5] = {
    {"bar_up", "in_left_down_lower", "in_right_down_lower", "out_left_up_upper", "out_right_up_upper"},
    {"bar_down", "in_left_up_upper", "in_right_up_upper", "out_left_down_lower", "out_right_down_lower"},
    {"bar_left", "in_right_down_upper", "in_right_up_lower", "out_left_down_upper", "out_left_up_lower"},
    {"bar_right", "in_left_down_upper", "in_left_up_lower", "out_right_down_upper", "out_right_up_lower"}};

const std::vector<std::size_t>& CellsMesh::GetColorsIndexes(int x, int y) const {
    return colors_.at(static_cast<std::size_t>(x * height_ + y));
}

std::shared_ptr<Mesh> CellsMesh::Generate(int width, int height, float size, const TileAt& tile, float scale) {
    auto mesh = New<Mesh>();
    Builder builder(*mesh, scale);
    height_ = height;
    colors_.assign(static_cast<std::size_t>(width * height), {});
    const auto outlined = [&](int x, int y) {
        const CellTile* there = x >= 0 && y >= 0 && x < width && y < height ? tile(x, y) : nullptr;
        return there && there->has_outline;
    };

    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y) {
            const CellTile* here = tile(x, y);
            if (!here) continue;
            const float left = static_cast<float>(x) * size, low = static_cast<float>(y) * size;
            const auto first = mesh->colors.size();
            const bool even = (x + y) % 2 == 0;
            if (builder.Quad(even && here->chess ? here->chess : here->sprite, {left, low, left + size, low + size}))
                colors_[static_cast<std::size_t>(x * height + y)].push_back(first);
            if (!here->has_outline) continue;

            const auto bridge = [&](const std::shared_ptr<const Sprite>& sprite, float from_x, float from_y) {
                const auto quad = mesh->colors.size();
                if (builder.Quad(sprite, {from_x, from_y, from_x + size, from_y + size}))
                    colors_[static_cast<std::size_t>(x * height + y)].push_back(quad);
            };
            const float half = size / 2;
            if (outlined(x - 1, y)) bridge(here->bridge_left, left - half, low);
            if (outlined(x, y - 1)) {
                bridge(here->bridge_below, left, low - half);
                if (outlined(x + 1, y) && outlined(x + 1, y - 1)) bridge(here->bridge_below, left + half, low - half);
            }

            for (std::size_t k = 0; k < std::size(kSides); ++k)
                AddBand(builder, kSides[k], here->outline[k], {left, low}, size,
                        [&](int dx, int dy) { return outlined(x + dx, y + dy); });
        }
    return mesh;
}
