#include "render/field_borders.h"
#include <cstdlib>
#include "engine/system/random.h"
#include "render/board_tiles.h"

namespace {
struct Neighbour {
    bool land = false;
    int rise = 0;  // Height of the neighbour minus that of the cell.
};

// Neighbours of a cell. On the screen, `w` is at the upper left, `n` at the upper right, `e` at the lower right and `s`
// at the lower left. In the names of the border pieces, these sides are called Top, Right, Bottom and Left.
struct Around {
    Neighbour w, n, s, e, nw, ne, sw, se;
    std::vector<std::string> pieces;

    bool AllLand() const { return w.land && n.land && s.land && e.land; }
    void Add(const std::string& name) { pieces.push_back(name); }
    void Add(const std::string& name, const Neighbour& rise) { Add(name + std::to_string(std::abs(rise.rise))); }

    // Closed: the top edge already has its piece. AllClosed: the right edge, too.
    enum Edge { Open, Closed, AllClosed };
    Edge AddStep() {
        const auto is = [](const Neighbour& to, int rise) { return to.land && to.rise == rise; };
        if (AllLand() && s.rise == 1 && w.rise == 1) return Add("BorderFallTopLeft1"), AllClosed;
        if (AllLand() && e.rise == 1 && s.rise == 1) return Add("BorderFallBottomLeft1"), Open;
        if (AllLand() && e.rise == 1 && n.rise == 1) return Add("BorderFallBottomRight1"), Open;
        if (is(n, 1) && is(w, 1) && !(s.land && is(e, 1))) return Add("BorderFallTopRight1"), Closed;
        if (n.rise == 0 && w.rise == 0 && is(nw, 1)) return Add("BorderWallTopRight1"), Open;
        if (is(n, 1)) return Add("BorderWallRight1"), Open;
        if (is(w, 1)) return Add("BorderWallTop1"), Closed;
        if (is(n, 0) && is(e, 0) && is(ne, 1)) return Add("BorderWallBottomRight1"), Open;
        if (is(s, 0) && is(w, 0) && is(sw, 1)) return Add("BorderWallTopLeft1"), Closed;
        if (is(s, 0) && is(e, 0) && is(se, 1)) return Add("BorderWallBottomLeft1"), Open;
        if (is(e, 1) && n.rise == 0 && s.rise == 0) return Add("BorderFallBottom1"), Open;
        if (is(s, 1) && e.rise == 0 && (w.rise == 0 || w.rise == -1)) return Add("BorderFallLeft1"), Open;
        return Open;
    }
    void AddEdges(Edge edge) {
        if (edge == Open) {
            const bool whole = n.land ? n.rise != 1 : nw.land;
            if (!w.land) Add(whole ? "BorderTop0" : "BorderTop0Short");
            else if (nw.land && !sw.land && w.rise == -1 && nw.rise == 0) Add("BorderTop0");
        }
        if (edge != AllClosed && !n.land) Add((w.land ? w.rise != 1 : nw.land) ? "BorderRight0" : "BorderRight0Short");
        const auto fall = [&](const char* name, const Neighbour& to) {
            if (!to.land && to.rise <= 0 && to.rise >= -2)
                Add(name + std::to_string(-to.rise) + (se.land ? "Hole" : ""));
        };
        fall("BorderBottom", e);
        fall("BorderLeft", s);
    }
    void AddCorners() {
        if (!w.land && !n.land) Add("BorderTopRightOuterCorner", nw);
        if (!s.land && (!w.land || w.rise < 0)) Add("BorderTopLeftOuterCorner", sw);
        if (!e.land && !n.land) Add("BorderBottomRightOuterCorner", ne);
        if (!s.land && (!e.land || e.rise < 0)) Add("BorderBottomLeftOuterCorner", se);
        if (w.land && n.land && !nw.land && w.rise == n.rise) Add("BorderBottomLeftInnerCorner", nw);
        if (w.land && s.land && w.rise == 0 && s.rise == 0 && (!sw.land || sw.rise < 0))
            Add("BorderBottomRightInnerCorner", sw);
        if (e.land && n.land && !ne.land && e.rise == n.rise) Add("BorderTopLeftInnerCorner", ne);
        if (e.land && s.land && !se.land && s.rise == e.rise) Add("BorderTopRightInnerCorner", se);
        if (e.land && s.land && !se.land && e.rise == 0 && s.rise == -1 && se.rise == -1)
            Add("BorderTopRightIntersectionCorner0");
        if (e.land && !s.land && !se.land && e.rise == s.rise && s.rise == -1 && se.rise == -1)
            Add("BorderTopIntersectionCorner0");
    }
};
}  // namespace

std::vector<BorderPiece> BordersOf(int width, int height, const std::function<int(int x, int y)>& tile) {
    const auto height_of = [](int id) {
        const auto def = BoardTiles::GetDefs().find(id);
        return def == BoardTiles::GetDefs().end() ? 0 : def->second.Height;
    };
    std::vector<BorderPiece> borders;
    for (int x = 0; x < width; ++x)
        for (int y = height - 1; y >= 0; --y) {
            const int here = tile(x, y);
            if (here == BoardTiles::WATER_TILE_ID) continue;
            const auto at = [&](int dx, int dy) {
                const int there = tile(x + dx, y + dy);
                return Neighbour{there > BoardTiles::WATER_TILE_ID, height_of(there) - height_of(here)};
            };
            Around cell{at(-1, 0), at(0, 1), at(0, -1), at(1, 0), at(-1, 1), at(1, 1), at(-1, -1), at(1, -1), {}};
            cell.AddEdges(cell.AddStep());
            cell.AddCorners();
            for (auto& name : cell.pieces) borders.push_back({std::move(name), {x, y, 0}});
        }
    return borders;
}

std::vector<BorderPiece> WithAddons(const std::vector<BorderPiece>& borders, const BorderAddons& addons) {
    Random draw(addons.seed);
    std::vector<BorderPiece> all;
    for (const auto& piece : borders) {
        all.push_back(piece);
        const auto found = addons.names.find(piece.name);
        if (found == addons.names.end() || found->second.empty()) continue;
        const auto& name = draw.OneOf(found->second);
        if (!name.empty()) all.push_back({name, piece.at});
    }
    return all;
}
