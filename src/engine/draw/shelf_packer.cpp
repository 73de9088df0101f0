#include "engine/draw/shelf_packer.h"
#include <algorithm>

std::optional<ShelfPacker::Spot> ShelfPacker::Place(int width, int height) {
    if (width > side_ || height > side_) return {};
    // Finds room on the lowest shelf that is high enough, but at most `spare` higher than the picture.
    const auto on_shelf = [&](int spare) -> std::optional<Spot> {
        Page* page = nullptr;
        Shelf* best = nullptr;
        std::map<int, int>::iterator gap;
        for (Page& p : pages_)
            for (Shelf& s : p.shelves) {
                if (s.height < height || s.height > height + spare || (best && s.height >= best->height)) continue;
                const auto wide =
                    std::find_if(s.gaps.begin(), s.gaps.end(), [&](auto& g) { return g.second >= width; });
                if (wide != s.gaps.end()) page = &p, best = &s, gap = wide;
            }
        if (!best) return {};
        const auto [x, room] = *gap;
        best->gaps.erase(gap);
        if (room > width) best->gaps[x + width] = room - width;
        return Spot{page->number, x, best->y, width, height};
    };
    // First tries shelves of about the same height, then a new shelf, then all other shelves.
    if (const auto spot = on_shelf(height / 8)) return spot;
    for (Page& p : pages_)
        if (p.top + height <= side_) {
            p.shelves.push_back({p.top, height, {{0, side_}}});
            p.top += height;
            return on_shelf(0);
        }
    return on_shelf(side_);
}

void ShelfPacker::Free(const Spot& spot) {
    const auto page = std::find_if(pages_.begin(), pages_.end(), [&](const Page& p) { return p.number == spot.page; });
    auto& shelves = page->shelves;
    auto& gaps = std::find_if(shelves.begin(), shelves.end(), [&](const Shelf& s) { return s.y == spot.y; })->gaps;
    auto gap = gaps.emplace(spot.x, spot.width).first;
    if (const auto next = std::next(gap); next != gaps.end() && next->first == gap->first + gap->second) {
        gap->second += next->second;
        gaps.erase(next);
    }
    if (gap != gaps.begin())
        if (const auto last = std::prev(gap); last->first + last->second == gap->first) {
            last->second += gap->second;
            gaps.erase(gap);
        }
    while (!shelves.empty() && shelves.back().gaps == std::map<int, int>{{0, side_}}) {
        page->top = shelves.back().y;
        shelves.pop_back();
    }
}
