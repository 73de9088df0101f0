#include <gtest/gtest.h>

#include <fstream>
#include <random>
#include <sstream>

#include "atlas.h"
#include "engine/draw/atlas_file.h"
#include "recipes.h"
#include "support/temp_folder.h"

TEST(Recipes, ChainTakesTheFirstLevelsTheLastAndItsOwn) {
    const TempFolder folder;
    std::filesystem::create_directories(folder.path / "pieces");
    std::ofstream(folder.path / "patterns.json") << R"({"defaults": {"c": "#FFFFFF"}, "in order": ["steps"],
        "crop": [[{"g": "$1"}], [{"g": "$2"}], [{"p": "bed", "c": "$c"}], [{"p": "slab"}]],
        "steps": [[{"p": "a"}], [{"p": "b"}], [{"p": "c"}]]})";
    std::ofstream(folder.path / "glyphs.json") << R"({"1f955": {"rot": -45}})";
    std::ofstream(folder.path / "pieces/all.json") << R"([
        {"id": "C{1..3}", "pattern": "crop", "g": ["1f955"], "own": {"2": [{"p": "pot"}]}},
        {"id": "S{1..2}", "pattern": "steps"}])";

    std::string found;
    for (const Recipe& recipe : ReadRecipes(folder.path)) found += recipe.name + recipe.layers.dump() + "\n";
    EXPECT_EQ(found, R"(C1[{"g":"1f955","rot":-45.0,"w":64.0}]
C2[{"p":"pot"}]
C3[{"p":"slab"}]
S1[{"p":"a"}]
S2[{"p":"b"}]
)");

    std::ofstream(folder.path / "pieces/more.json") << R"([{"id": "C2", "layers": []}])";
    EXPECT_THROW(ReadRecipes(folder.path), std::runtime_error);  // two pictures of one name
}

TEST(Recipes, EveryPieceHasAPictureOfItsOwn) {
    std::map<std::string, std::string> pictures;
    for (const Recipe& recipe : ReadRecipes("art")) pictures[recipe.name] = recipe.Text();

    std::ifstream table("content/chains.tsv");
    std::string line, missing, alike;
    size_t pieces = 0;
    for (std::getline(table, line); std::getline(table, line) && line[0] != '#';) {
        std::vector<std::string> columns;
        std::istringstream cells(line);
        for (std::string cell; std::getline(cells, cell, '\t');) columns.push_back(cell);
        if (columns.at(4) == "none") continue;
        std::map<std::string, std::string> chain;  // the pieces by their look
        for (const std::string& entry : Names(columns.at(7))) {
            const std::string name = entry.substr(0, entry.find('='));
            if (name.ends_with("Fake") || name.ends_with("Fade")) continue;  // building sites and fading copies
            ++pieces;
            if (!pictures.count(name)) missing += name + " ";
            else if (const auto [twin, fresh] = chain.emplace(pictures[name], name); !fresh)
                alike += twin->second + "=" + name + " ";
        }
    }
    EXPECT_GT(pieces, 900U);
    EXPECT_EQ(missing, "");
    EXPECT_EQ(alike, "");
}

TEST(Atlas, PicturesStandApartOnTheirPages) {
    std::mt19937 random(7);
    std::vector<Item> items;
    for (int k = 0; k < 260; ++k) {
        const int width = 20 + int(random() % 260), height = 20 + int(random() % 300);
        Picture picture(width, height);
        std::fill(picture.pixels.begin(), picture.pixels.end(), 0xFF000000U | unsigned(k) << 8 | 0x21);
        items.push_back(
            {.places = {{"p" + std::to_string(k)}}, .painted = {picture, width / 2.0, height * 1.0}, .tile = k < 9});
    }
    items[3].places.push_back({"elsewhere", 100, -40});
    items[4].border = {1, 2, 3, 4};
    const TempFolder folder;
    const int pages = WriteAtlas(folder.path, items);

    const auto atlas = AtlasFile::Read(folder.path);
    ASSERT_TRUE(atlas) << atlas.error();
    ASSERT_EQ(atlas->pages, pages);
    ASSERT_EQ(atlas->pictures.size(), items.size() + 1);
    std::map<std::string, AtlasFile::Picture> by_name;
    std::vector<AtlasFile::Page> texels;
    for (int page = 0; page < pages; ++page) texels.push_back(*AtlasFile::ReadPage(folder.path, page));
    for (const auto& p : atlas->pictures) {
        by_name[p.name] = p;
        if (p.name == "elsewhere") continue;
        const int k = std::stoi(p.name.substr(1)), rim = k < 9 ? 1 : 0;  // only tiles reach beyond their box
        if (k < 9) EXPECT_EQ(p.page, 0);
        const auto green = [&](int x, int y) {
            return int(texels[size_t(p.page)][0][(size_t(y) * AtlasFile::kSize + size_t(x)) * 4 + 1]);
        };
        EXPECT_EQ(green(p.x, p.y), k & 255);
        EXPECT_EQ(green(p.x + p.width - 1, p.y + p.height - 1), k & 255);
        if (p.x + p.width < AtlasFile::kSize) EXPECT_EQ(green(p.x + p.width, p.y), rim ? k : 0) << p.name;
        if (p.y > 0) EXPECT_EQ(green(p.x, p.y - 1), rim ? k : 0) << p.name;
    }
    const Rect here = by_name["p3"].box, there = by_name["elsewhere"].box;
    EXPECT_EQ(here.bottom, 0);  // stands on its foot
    EXPECT_EQ(there.Low() + Vec2({-100, 40}), here.Low());
    EXPECT_EQ(by_name["p4"].border, (Rect{1, 4, 2, 3}));

    items[0].painted.picture = Picture(AtlasFile::kSize, 10);
    EXPECT_THROW(WriteAtlas(folder.path, items), std::runtime_error);
}
