/*
 * Packs finished pictures onto square pages and writes the pages, then an index of the pictures.
 * WriteAtlas takes the items in sorted order, asks one Skyline per page for a free box, and opens
 * a new page when none has room. Lay copies the pixels, and an entry is recorded for each place.
 * Skylines and pages with the same index belong together, so both lists grow at once. One thread
 * per page then writes its levels, and the index follows after all have ended.
 */
#include "atlas.h"

#include "engine/draw/atlas_file.h"

#include <algorithm>
#include <filesystem>
#include <numeric>
#include <stdexcept>
#include <thread>

namespace {

constexpr int kGap = 4;  // also what places are rounded to: neighbours stay apart down to a quarter of their size

// Free room on a page, as the outline of what is laid so far.
class Skyline {
public:
    // Finds the lowest place for a box, then the leftmost one.
    bool Place(int width, int height, int& x, int& y) {
        size_t best = steps_.size();
        int low = AtlasFile::kSize + 1;
        for (size_t k = 0; k < steps_.size(); ++k) {
            // Steps run from left to right, so when a box sticks out here, it does so at each
            // later step too.
            if (steps_[k].x + width > AtlasFile::kSize) break;
            int top = 0;
            for (size_t n = k; n < steps_.size() && steps_[n].x < steps_[k].x + width; ++n)
                top = std::max(top, steps_[n].y);
            if (top + height <= AtlasFile::kSize && top < low) low = top, best = k;
        }
        if (best == steps_.size()) return false;
        x = steps_[best].x, y = low;
        const int end = x + width;
        int after = y;
        size_t last = best;
        for (; last < steps_.size() && steps_[last].x < end; ++last) after = steps_[last].y;
        // Tells whether a piece of the last covered step is left to the right of the box. On an
        // empty page, a 100 by 50 box turns {0, 0} into {0, 50} and {100, 0}.
        const bool open = last == steps_.size() ? end < AtlasFile::kSize : steps_[last].x > end;
        steps_.erase(steps_.begin() + ptrdiff_t(best), steps_.begin() + ptrdiff_t(last));
        std::vector<Step> now = {{x, y + height}};
        if (open) now.push_back({end, after});
        steps_.insert(steps_.begin() + ptrdiff_t(best), now.begin(), now.end());
        return true;
    }

private:
    // The outline has height y from this x up to the next step's x, or to the page's edge. Steps
    // stay sorted by x, and the first one starts at 0.
    struct Step {
        int x, y;
    };
    std::vector<Step> steps_ = {{0, 0}};
};

// Rounds up: 61 becomes 64, and 64 stays 64.
int Rounded(int length) { return (length + kGap - 1) / kGap * kGap; }

// Clamping repeats the nearest edge pixel in the rim. The page must have "rim" free pixels around
// the picture.
void Lay(Picture& page, const Picture& picture, int x, int y, int rim) {
    for (int py = -rim; py < picture.height + rim; ++py)
        for (int px = -rim; px < picture.width + rim; ++px)
            page.At(x + px, y + py) =
                picture.At(std::clamp(px, 0, picture.width - 1), std::clamp(py, 0, picture.height - 1));
}

// Moves the highest byte to the end: 0x11223344 becomes 22 33 44 11.
std::vector<uint8_t> Bytes(const Picture& picture) {
    std::vector<uint8_t> bytes;
    bytes.reserve(picture.pixels.size() * 4);
    for (const uint32_t pixel : picture.pixels)
        for (const int shift : {16, 8, 0, 24}) bytes.push_back(uint8_t(pixel >> shift));
    return bytes;
}

void Check(const AtlasFile::Done& done) {
    if (!done) throw std::runtime_error(done.error());
}

}  // namespace

int WriteAtlas(const std::string& folder, const std::vector<Item>& items) {
    std::vector<size_t> order(items.size());
    std::iota(order.begin(), order.end(), 0);
    // Tiles come first, so that they get the first page, then taller pictures before lower ones.
    // Equal items keep their order, which makes the result repeatable.
    std::stable_sort(order.begin(), order.end(), [&](size_t a, size_t b) {
        return std::pair(!items[a].tile, -items[a].painted.picture.height) <
               std::pair(!items[b].tile, -items[b].painted.picture.height);
    });

    AtlasFile atlas;
    std::vector<Skyline> free;
    std::vector<Picture> pages;
    for (const size_t index : order) {
        const Item& item = items[index];
        const Painted& p = item.painted;
        const int rim = item.tile || item.seamless ? kGap : 0, width = Rounded(p.picture.width + 2 * rim + kGap),
                  height = Rounded(p.picture.height + 2 * rim + kGap);
        // Needed for the new page below, where the answer of Place is not looked at: a box that
        // passes here fits an empty page.
        if (width > AtlasFile::kSize || height > AtlasFile::kSize)
            throw std::runtime_error(item.places.at(0).name + " is larger than a page");
        int x = 0, y = 0;
        size_t page = 0;
        while (page < free.size() && !free[page].Place(width, height, x, y)) ++page;
        if (page == free.size()) {
            free.emplace_back().Place(width, height, x, y);
            pages.emplace_back(AtlasFile::kSize, AtlasFile::kSize);
        }
        if (item.tile && page > 0) throw std::runtime_error("the tiles no longer fit on one page");
        x += rim, y += rim;
        Lay(pages[page], p.picture, x, y, rim);
        AtlasFile::Picture entry{"", int(page), x, y, p.picture.width, p.picture.height, {}, {}};
        // The box is measured from the foot, in reference pixels, with y upwards. A 200 by 100
        // picture with detail 2 and its foot at 100, 90 gives -50, -5, 50, 45.
        entry.box = {float(-p.x / p.detail), float((p.y - p.picture.height) / p.detail),
                     float((p.picture.width - p.x) / p.detail), float(p.y / p.detail)};
        if (!item.border.empty())
            entry.border = {float(item.border.at(0)), float(item.border.at(3)), float(item.border.at(1)),
                            float(item.border.at(2))};
        for (const Place& place : item.places) {
            atlas.pictures.push_back(entry);
            atlas.pictures.back().name = place.name;
            Rect& box = atlas.pictures.back().box;
            box = Rect::Of(box.Low() + Vec2{float(place.x), float(place.y)},
                           box.High() + Vec2{float(place.x), float(place.y)});
        }
    }
    atlas.pages = int(pages.size());

    std::filesystem::create_directories(folder);
    std::vector<AtlasFile::Done> done(pages.size());
    std::vector<std::jthread> writers;
    for (size_t page = 0; page < pages.size(); ++page) {
        // "page" is copied because the loop changes it. Each thread touches just its own elements
        // of "pages" and "done", which no longer grow.
        writers.emplace_back([&, page] {
            AtlasFile::Page levels;
            for (auto& level : levels) {
                level = Bytes(pages[page]);
                pages[page] = pages[page].Half();
            }
            done[page] = AtlasFile::WritePage(folder, int(page), levels);
        });
    }
    // Destroying a jthread joins it, so the results are complete from here on.
    writers.clear();
    for (const auto& result : done) Check(result);
    Check(AtlasFile::Write(folder, atlas));
    return atlas.pages;
}
