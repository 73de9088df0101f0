#include "book.h"

#include "engine/draw/picture_book.h"

#include <filesystem>
#include <stdexcept>

namespace {

constexpr int kGap = 4;  // around each picture: neighbours stay apart down to an eighth of their size

int SideOf(int length) {
    return (length + 2 * kGap + PictureBook::kStep - 1) / PictureBook::kStep * PictureBook::kStep;
}

PictureBook::Texels TexelsOf(const Picture& picture, int width, int height, bool seamless) {
    PictureBook::Texels texels(size_t(width) * height * 4);
    const int rim = seamless ? kGap : 0;
    for (int y = -rim; y < picture.height + rim; ++y)
        for (int x = -rim; x < picture.width + rim; ++x) {
            const uint32_t pixel =
                picture.At(std::clamp(x, 0, picture.width - 1), std::clamp(y, 0, picture.height - 1));
            uint8_t* texel = &texels[(size_t(y + kGap) * width + x + kGap) * 4];
            for (const int shift : {16, 8, 0, 24}) *texel++ = uint8_t(pixel >> shift);
        }
    return texels;
}

}  // namespace

void WriteBook(const std::string& folder, const std::vector<Item>& items) {
    PictureBook book;
    std::vector<PictureBook::Texels> texels;
    for (const Item& item : items) {
        const Painted& p = item.painted;
        const int width = SideOf(p.picture.width), height = SideOf(p.picture.height);
        if (std::max(width, height) > PictureBook::kMost)
            throw std::runtime_error(item.places.at(0).name + " is larger than a page");
        PictureBook::Picture entry{"", int(texels.size()), kGap, kGap, p.picture.width, p.picture.height, {}, {}};
        texels.push_back(TexelsOf(p.picture, width, height, item.seamless));
        book.sheets.push_back({width, height});
        entry.box = {float(-p.x / p.detail), float((p.y - p.picture.height) / p.detail),
                     float((p.picture.width - p.x) / p.detail), float(p.y / p.detail)};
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
