/*
 * Turns each finished picture into a sheet of its own and writes all sheets as one picture book.
 * For each item, WriteBook adds a sheet and its texels together, so that one index fits both
 * lists, then one entry per place that refers to this sheet. Nothing is written until every item
 * has passed the size check.
 */
#include "book.h"

#include "engine/draw/picture_book.h"

#include <filesystem>
#include <stdexcept>

namespace {

PictureBook::Texels TexelsOf(const Picture& picture) {
    PictureBook::Texels texels;
    texels.reserve(picture.pixels.size() * 4);
    for (const uint32_t pixel : picture.pixels)
        for (const int shift : {16, 8, 0, 24}) texels.push_back(uint8_t(pixel >> shift));
    return texels;
}

}  // namespace

void WriteBook(const std::string& folder, const std::vector<Item>& items) {
    PictureBook book;
    std::vector<PictureBook::Texels> texels;
    for (const Item& item : items) {
        const Painted& p = item.painted;
        PictureBook::Sheet& sheet = book.sheets.emplace_back();
        // The sheet is handed in here, and its size is checked afterwards because the margin
        // counts too.
        texels.push_back(PictureBook::WithMargin(TexelsOf(p.picture), p.picture.width, p.picture.height, item.seamless,
                                                 sheet));
        if (std::max(sheet.width, sheet.height) > PictureBook::kMost)
            throw std::runtime_error(item.places.at(0).name + " is larger than a page");
        constexpr int kMargin = PictureBook::kMargin;
        PictureBook::Picture entry{"", int(texels.size()) - 1, kMargin, kMargin, p.picture.width, p.picture.height, {}, {}};
        // Measured from the foot in reference pixels, with y turned upwards: a foot 10 pixels
        // above the lower edge at detail 2 gives a bottom of -5.
        entry.box = {float(-p.x / p.detail), float((p.y - p.picture.height) / p.detail),
                     float((p.picture.width - p.x) / p.detail), float(p.y / p.detail)};
        // Reorders left, right, top, bottom into left, bottom, right, top. A border with fewer
        // than four numbers throws.
        if (!item.border.empty())
            entry.border = {float(item.border.at(0)), float(item.border.at(3)), float(item.border.at(1)),
                            float(item.border.at(2))};
        for (const Place& place : item.places) {
            const Vec2 at{float(place.x), float(place.y)};
            book.pictures.push_back(entry);
            book.pictures.back().name = place.name;
            book.pictures.back().box = Rect::Of(entry.box.Low() + at, entry.box.High() + at);
        }
    }
    std::filesystem::create_directories(folder);
    if (const auto done = PictureBook::Write(folder, std::move(book), texels); !done)
        throw std::runtime_error(done.error());
}
