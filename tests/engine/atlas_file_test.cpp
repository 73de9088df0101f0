#include "engine/draw/atlas_file.h"
#include <gtest/gtest.h>
#include <fstream>
#include "support/temp_folder.h"

TEST(AtlasFile, ComesBackAsWrittenAndRefusesDamage) {
    const TempFolder folder;
    AtlasFile atlas;
    atlas.pages = 1;
    atlas.pictures = {{"frame", 0, 8, 16, 96, 48, {-32, 0, 32, 32}, {8, 8, 8, 8}}, {"A1", 0, 200, 0, 30, 30, {-10, -2, 10, 18}, {}}};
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
    for (const char* broken : {"{", "{\"pages\":1}", "{\"pages\":99,\"pictures\":{}}",
                               "{\"pages\":1,\"pictures\":{\"x\":{\"page\":0,\"at\":[2000,0,100,1],\"box\":[0,0,1,1]}}}"}) {
        std::ofstream(folder.path / "atlas.json") << broken;
        EXPECT_FALSE(AtlasFile::Read(folder.path)) << broken;
    }
}
