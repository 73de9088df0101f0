#include "engine/draw/atlas_file.h"
#include <gtest/gtest.h>
#include <fstream>
#include "engine/draw/sprites.h"
#include "support/temp_folder.h"

TEST(AtlasFile, ComesBackAsWrittenAndRefusesDamage) {
    const TempFolder folder;
    AtlasFile atlas;
    atlas.pages = 1;
    atlas.pictures = {{"frame", 0, 8, 16, 96, 48, {-32, 0, 32, 32}, {8, 8, 8, 8}},
                      {"A1", 0, 200, 0, 30, 30, {-10, -2, 10, 18}, {}}};
    AtlasFile::Page page;
    for (int i = 0; i < AtlasFile::kLevels; ++i) {
        const std::size_t side = static_cast<std::size_t>(AtlasFile::kSize >> i);
        page[static_cast<std::size_t>(i)].assign(side * side * 4, static_cast<std::uint8_t>(i + 1));
    }
    ASSERT_TRUE(AtlasFile::Write(folder.path, atlas));
    ASSERT_TRUE(AtlasFile::WritePage(folder.path, 0, page));

    const auto read = AtlasFile::Read(folder.path);
    ASSERT_TRUE(read) << read.error();
    for (const auto& p : read->pictures) {
        const auto& was = atlas.pictures[p.name == "A1" ? 1 : 0];
        EXPECT_EQ(p.box, was.box);
        EXPECT_EQ(p.border, was.border);
        EXPECT_EQ(p.width, was.width);
    }
    const auto loaded = AtlasFile::ReadPage(folder.path, 0);
    ASSERT_TRUE(loaded) << loaded.error();
    EXPECT_EQ(*loaded, page);

    const auto file = folder.path / "page0.lz4";
    std::filesystem::resize_file(file, std::filesystem::file_size(file) / 2);
    EXPECT_FALSE(AtlasFile::ReadPage(folder.path, 0));
    EXPECT_FALSE(AtlasFile::ReadPage(folder.path, 1));
    for (const char* broken :
         {"{", "{\"pages\":1}", "{\"pages\":99,\"pictures\":{}}",
          "{\"pages\":1,\"pictures\":{\"x\":{\"page\":0,\"at\":[2000,0,100,1],\"box\":[0,0,1,1]}}}"}) {
        std::ofstream(folder.path / "atlas.json") << broken;
        EXPECT_FALSE(AtlasFile::Read(folder.path)) << broken;
    }
}

TEST(Sprites, RefuseDownloadsThatAreNoPictureOrFarTooLarge) {
    using namespace std::string_literals;
    const std::string png = "\x89PNG\r\n\x1A\n\0\0\0\rIHDR"s, small = "\0\0\0\x10"s, huge = "\0\1\0\x10"s;
    const std::string jpeg = "\xFF\xD8\xFF\xE0\0\4ab\xFF\xC0\0\x11\x08"s;  // an application's own part comes first
    const std::tuple<const char*, std::string, const char*> cases[] = {
        {"nothing", "", "neither"},
        {"another kind", "GIF89a" + std::string(100, 'x'), "neither"},
        {"cut off in the head", png + small, "neither"},
        {"cut off after it", png + small + small + "\x08\6\0\0\0"s, "no picture"},
        {"a wide PNG", png + huge + small, "too large"},
        {"a high JPEG", jpeg + "\xFF\xFF\0\x10\3"s, "too large"},
        {"a JPEG without a picture", "\xFF\xD8\xFF\xE0\0\0"s + std::string(50, '\0'), "neither"},
    };
    for (const auto& [name, bytes, wrong] : cases) {
        const auto sprite = Sprites::FromBytes(bytes);
        ASSERT_FALSE(sprite) << name;
        EXPECT_TRUE(sprite.error().find(wrong) != std::string::npos) << name << ": " << sprite.error();
    }
}
