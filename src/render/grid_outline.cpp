#include "render/grid_outline.h"
#include <bit>
#include "board/cell_set.h"

namespace {
// Flags for a corner of the grid. kUp, kRight, kDown, kLeft: a strip of the outline starts there in this direction.
// kStrips: all four. kFades: the strips fade out at this corner.
constexpr unsigned kUp = 1, kRight = 2, kDown = 4, kLeft = 8, kStrips = 15, kFades = 16;

class Corners {
public:
    Corners(int width, int height) : width_(width), height_(height), all_(Index(width + 1, 0)) {}
    unsigned At(int x, int y) const { return x > width_ || y > height_ ? 0 : all_[Index(x, y)]; }

    void Add(const GridArea& area) {
        CellSet cells(width_, height_);
        for (const auto& cell : area.cells) cells.Add(cell);
        for (int x = 0; x <= width_; ++x)
            for (int y = 0; y <= height_; ++y) {
                const bool up_left = cells.Has({x - 1, y}), up_right = cells.Has({x, y});
                const bool down_left = cells.Has({x - 1, y - 1}), down_right = cells.Has({x, y - 1});
                const unsigned border = (up_left != up_right ? kUp : 0) | (up_right != down_right ? kRight : 0) |
                                        (down_left != down_right ? kDown : 0) | (up_left != down_left ? kLeft : 0);
                auto& corner = all_[Index(x, y)];
                if (!area.is_open) corner |= border;
                else if (corner & border) corner = (corner & ~border) | kFades;
            }
    }

private:
    std::size_t Index(int x, int y) const { return static_cast<std::size_t>(x * (height_ + 1) + y); }
    int width_, height_;
    std::vector<unsigned> all_;
};

Vec2 Turned(Vec2 v, int quarters) {  // Rotates by quarter turns, clockwise.
    for (; quarters > 0; --quarters) v = {v.y, -v.x};
    return v;
}

// Adds a quad that runs upwards from `corner`, between the distances `from` and `to`. The quad is then rotated
// clockwise about the corner, by `quarters` quarter turns.
void AddQuad(Mesh& mesh, Vec2 corner, int quarters, float width, float from, float to,
             const std::shared_ptr<const Sprite>& sprite, float near_alpha = 1, float far_alpha = 1) {
    if (!sprite) return;
    mesh.AddQuad({}, sprite, sprite->uv);
    const Vec2 box[] = {{-width / 2, to}, {width / 2, to}, {-width / 2, from}, {width / 2, from}};
    for (std::size_t i = 0; i < 4; ++i) {
        mesh.points[mesh.points.size() - 4 + i] = Vec3(corner + Turned(box[i], quarters));
        mesh.colors[mesh.colors.size() - 4 + i].a = i < 2 ? far_alpha : near_alpha;
    }
}
}  // namespace

std::shared_ptr<Mesh> OutlineOf(int width, int height, const std::vector<GridArea>& areas, const GridLine& line) {
    Corners corners(width, height);
    for (const bool open : {false, true})
        for (const auto& area : areas)
            if (area.is_open == open) corners.Add(area);

    auto mesh = New<Mesh>();
    const float half = line.width / 2;
    for (int x = 0; x <= width; ++x)
        for (int y = 0; y <= height; ++y) {
            const unsigned here = corners.At(x, y);
            const Vec2 at{static_cast<float>(x), static_cast<float>(y)};
            const auto strip = [&](unsigned way, int quarters, unsigned next, unsigned across) {
                if (!(here & way)) return;
                AddQuad(*mesh, at, quarters, line.width, here & across ? half : 0, next & across ? 1 - half : 1,
                        line.strip, here & kFades ? 0.F : 1.F, next & kFades ? 0.F : 1.F);
            };
            strip(kUp, 0, corners.At(x, y + 1), kLeft | kRight);
            strip(kRight, 1, corners.At(x + 1, y), kUp | kDown);

            const unsigned strips = here & kStrips;
            if (here & kFades || strips == (kUp | kDown) || strips == (kLeft | kRight)) continue;
            const int count = std::popcount(strips);
            if (count < 2) continue;
            const auto& piece = count == 2 ? line.corner2 : count == 3 ? line.corner3 : line.corner4;
            const unsigned first = count == 2 ? kUp | kRight : count == 3 ? kUp | kRight | kDown : kStrips;
            int quarters = 0;
            while (((first << quarters | first << quarters >> 4) & kStrips) != strips) ++quarters;
            AddQuad(*mesh, at, quarters, line.width, -half, half, piece);
        }
    return mesh;
}
