#include "engine/draw/picture_book.h"
#include <gtest/gtest.h>
#include <fstream>
#include "engine/draw/drawing.h"
#include "engine/draw/shelf_packer.h"
#include "engine/draw/sprites.h"
#include "engine/system/random.h"
#include "support/temp_folder.h"

namespace {
PictureBook::Texels Plain(int width, int height, std::uint8_t value) {
    return PictureBook::Texels(static_cast<std::size_t>(width * height * 4), value);
}
}  // namespace

TEST(PictureBook, ReadsWhatWasWrittenAndRejectsDamagedFiles) {
    const TempFolder folder;
    const PictureBook book{{{112, 64}, {40, 40}},
                           {{"frame", 0, 8, 8, 96, 48, {-32, 0, 32, 32}, {8, 8, 8, 8}},
                            {"A1", 1, 4, 4, 30, 30, {-10, -2, 10, 18}, {}},
                            {"A2", 1, 4, 4, 30, 30, {0, 0, 20, 20}, {}}}};
    const std::vector texels{Plain(112, 64, 7), Plain(40, 40, 9)};
    ASSERT_TRUE(PictureBook::Write(folder.path, book, texels));

    const auto read = PictureBook::Read(folder.path);
    ASSERT_TRUE(read) << read.error();
    ASSERT_EQ(read->pictures.size(), book.pictures.size());
    for (const auto& p : read->pictures) {
        const auto& was = book.pictures[p.name == "frame" ? 0 : p.name == "A1" ? 1 : 2];
        EXPECT_EQ(p.box, was.box);
        EXPECT_EQ(p.border, was.border);
        EXPECT_EQ(p.width, was.width);
        EXPECT_EQ(p.sheet, was.sheet);
    }
    for (std::size_t i = 0; i < texels.size(); ++i) EXPECT_EQ(read->ReadSheet(read->sheets[i]).value(), texels[i]);

    ASSERT_TRUE(PictureBook::Write(folder.path, {{{8, 8}}, {}}, {Plain(8, 8, 1)}));
    EXPECT_EQ(read->ReadSheet(read->sheets[1]).value(), texels[1]) << "shown while a new book took its place";
    ASSERT_TRUE(PictureBook::Write(folder.path, book, texels));
    const auto again = PictureBook::Read(folder.path);
    const auto file = folder.path / "pictures.lz4";
    std::filesystem::resize_file(file, std::filesystem::file_size(file) - 1);
    EXPECT_TRUE(again->ReadSheet(again->sheets[0]));
    EXPECT_FALSE(again->ReadSheet(again->sheets[1]));
    EXPECT_FALSE(again->ReadSheet({8, 8, 0, std::uint64_t{1} << 40}));
    EXPECT_FALSE(PictureBook::Write(folder.path, {{{30, 30}}, {}}, {Plain(30, 30, 0)})) << "no multiples of 8";
    const std::string sides = "\t0\t0\t1\t1\t0\t0\t0\t0\t\n";
    for (const auto& broken :
         {std::string("{"), std::string("2048\t8\t0\t1\n\n"), std::string("8\t8\t0\n\n"), "\nx\t0\t0\t0\t1\t1" + sides,
          "8\t8\t0\t1\n\nx\t0\t4\t0\t5\t1" + sides, std::string("8\t8\t0\t1\n\nx\t0\t4\n")}) {
        std::ofstream(folder.path / "pictures.tsv") << broken;
        EXPECT_FALSE(PictureBook::Read(folder.path)) << broken;
    }
}

TEST(ShelfPacker, PlacesDoNotOverlapAndAreReusedOnceFreed) {
    constexpr int kSide = 256;
    ShelfPacker shelves(kSide);
    shelves.AddPage(3);
    shelves.AddPage(5);
    Random random(11);
    std::vector<ShelfPacker::Spot> taken;
    int refused = 0;
    for (int i = 0; i < 4000; ++i) {
        if (!taken.empty() && random.Range(0, 100) < 48) {
            std::swap(taken[static_cast<std::size_t>(random.Range(0, static_cast<int>(taken.size())))], taken.back());
            shelves.Free(taken.back());
            taken.pop_back();
            continue;
        }
        const auto spot = shelves.Place(8 * random.Range(1, 9), 8 * random.Range(1, 9));
        if (!spot) {
            ++refused;
            continue;
        }
        ASSERT_TRUE((spot->page == 3 || spot->page == 5) && spot->x >= 0 && spot->x + spot->width <= kSide &&
                    spot->y >= 0 && spot->y + spot->height <= kSide);
        for (const auto& t : taken)
            ASSERT_FALSE(t.page == spot->page && t.x < spot->x + spot->width && spot->x < t.x + t.width &&
                         t.y < spot->y + spot->height && spot->y < t.y + t.height);
        taken.push_back(*spot);
    }
    EXPECT_GT(refused, 0);
    for (const auto& t : taken) shelves.Free(t);
    EXPECT_TRUE(shelves.Place(kSide, kSide)) << "all of it is free again";
}

// Loads 24 pictures one after the other, each a quarter of a texture page. At most two new pages may be needed, since
// unused pictures make room for others.
TEST(Sprites, UnusedSpritesMakeRoomOnTheTexturePages) {
    const TempFolder folder;
    PictureBook book;
    std::vector<PictureBook::Texels> texels;
    constexpr int kSide = Device::kPage / 2, kCount = 24;
    for (int i = 0; i < kCount; ++i) {
        book.sheets.push_back({kSide, kSide});
        book.pictures.push_back({"p" + std::to_string(i), i, 4, 4, 500, 500, {0, 0, 1, 1}, {}});
        texels.push_back(Plain(kSide, kSide, static_cast<std::uint8_t>(i)));
    }
    ASSERT_TRUE(PictureBook::Write(folder.path, book, texels));
    Sprites::Load(folder.path);
    const auto kept = Sprites::Get("p0");
    const Rect where = kept->uv;
    const int taken = Drawing::NewPage().value();
    for (int round = 0; round < 2; ++round)
        for (int i = 1; i < kCount; ++i) {
            const auto sprite = Sprites::Get("p" + std::to_string(i));
            ASSERT_TRUE(sprite);
            EXPECT_FALSE(sprite->page == kept->page &&
                         sprite->uv.Overlaps({where.left, where.top, where.right, where.bottom}));
        }
    EXPECT_LE(Drawing::NewPage().value() - taken - 1, 2);
    EXPECT_EQ(Sprites::Get("p0"), kept);
    Sprites::Clear();
}

TEST(Sprites, RejectDownloadsThatAreInvalidOrTooLarge) {
    using namespace std::string_literals;
    const std::string png = "\x89PNG\r\n\x1A\n\0\0\0\rIHDR"s,
                      small = png + "\0\0\0\x10\0\0\0\x10\x08\6\0\0\0\x1F\xF3\xFF\x61"s,
                      wide = png + "\0\1\0\x10\0\0\0\x10\x08\6\0\0\0\x84\x56\xB3\x0E\0\0\0\1IDAT"s;
    // Begins with a segment of application data; the picture's size comes later.
    const std::string jpeg = "\xFF\xD8\xFF\xE0\0\4ab\xFF\xC0\0\x11\x08"s;
    const std::tuple<const char*, std::string, const char*> cases[] = {
        {"nothing", "", "neither"},
        {"another kind", "GIF89a" + std::string(100, 'x'), "neither"},
        {"cut off in the head", png, "not a valid picture"},
        {"cut off after it", small, "not a valid picture"},
        {"cut off in what it says of itself", small + "\0\0\x2F\x09pHYs\0\0\0\1\0\0\0\1\0\x4F\x25\xC4\xD6"s,
         "not a valid picture"},
        {"a wide PNG", wide, "too large"},
        {"a high JPEG", jpeg + "\xFF\xFF\0\x10\3"s, "too large"},
        {"a JPEG without a picture", "\xFF\xD8\xFF\xE0\0\0"s + std::string(50, '\0'), "neither"},
    };
    for (const auto& [name, bytes, wrong] : cases) {
        const auto sprite = Sprites::FromBytes(bytes);
        ASSERT_FALSE(sprite) << name;
        EXPECT_TRUE(sprite.error().find(wrong) != std::string::npos) << name << ": " << sprite.error();
    }
}
