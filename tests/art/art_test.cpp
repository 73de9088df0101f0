#include <gtest/gtest.h>

#include <fstream>
#include <random>
#include <sstream>

#include "book.h"
#include "engine/draw/picture_book.h"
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

TEST(Book, PicturesHaveAMargin) {
    std::vector<Item> items;
    for (int k = 0; k < 40; ++k) {
        Picture picture(20 + 13 * k, 20 + 7 * k);
        std::fill(picture.pixels.begin(), picture.pixels.end(), 0xFF000000U | unsigned(k + 1) << 8 | 0x21);
        items.push_back({.places = {{"p" + std::to_string(k)}},
                         .painted = {picture, picture.width / 2.0, picture.height * 1.0, 1},
                         .seamless = k < 9});
    }
    items[3].places.push_back({"elsewhere", 100, -40});
    items[4].border = {1, 2, 3, 4};
    const TempFolder folder;
    WriteBook(folder.path, items);

    const auto book = PictureBook::Read(folder.path);
    ASSERT_TRUE(book) << book.error();
    ASSERT_EQ(book->pictures.size(), items.size() + 1);
    std::map<std::string, PictureBook::Picture> by_name;
    for (const auto& p : book->pictures) {
        by_name[p.name] = p;
        if (p.name == "elsewhere") continue;
        const int k = std::stoi(p.name.substr(1)), beyond = k < 9 ? k + 1 : 0;  // only seamless ones reach further
        const auto& sheet = book->sheets.at(size_t(p.sheet));
        const auto texels = PictureBook::ReadSheet(folder.path, sheet);
        ASSERT_TRUE(texels) << texels.error();
        const auto green = [&](int x, int y) { return int(texels->at((size_t(y) * sheet.width + x) * 4 + 1)); };
        EXPECT_EQ(green(p.x, p.y), k + 1);
        EXPECT_EQ(green(p.x + p.width - 1, p.y + p.height - 1), k + 1);
        EXPECT_EQ(green(p.x + p.width + 3, p.y), beyond) << p.name;
        EXPECT_EQ(green(p.x, p.y - 4), beyond) << p.name;
    }
    const Rect here = by_name["p3"].box, there = by_name["elsewhere"].box;
    EXPECT_EQ(here.bottom, 0);  // stands on its foot
    EXPECT_EQ(there.Low() + Vec2({-100, 40}), here.Low());
    EXPECT_EQ(by_name["elsewhere"].sheet, by_name["p3"].sheet);
    EXPECT_EQ(by_name["p4"].border, (Rect{1, 4, 2, 3}));

    items[0].painted.picture = Picture(PictureBook::kMost, 10);
    EXPECT_THROW(WriteBook(folder.path, items), std::runtime_error);
}
