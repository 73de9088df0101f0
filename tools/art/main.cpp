// Makes the game's pictures from art/:
//   art_tool ART RESOURCES SHELF TOOL       all of them, into RESOURCES/pictures. SHELF keeps what needs no new
//   painting;
//                                           TOOL, this folder of sources, paints everything anew when it changes
//   art_tool --sounds ART RESOURCES         its sounds, into RESOURCES/sounds
//   art_tool --sheet ART NAMES FILE.png     a contact sheet of the pictures whose names match ("PR_.*")

#include "ground.h"
#include "sheet.h"
#include "sounds.h"
#include "studio.h"

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>

namespace {

std::string Sources(const std::string& folder) {
    std::set<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        if (entry.is_regular_file()) files.insert(entry.path());
    std::string text;
    for (const auto& file : files) text += ReadFile(file);
    return text;
}

// Every picture is an icon, too, known by its own name.
void WriteIcons(const std::string& resources, const std::vector<Item>& items) {
    Wishes icons = Wishes::array();
    for (const Item& item : items)
        for (const Place& place : item.places)
            if (place.x == 0 && place.y == 0) icons.push_back({{"Uid", place.name}, {"SpriteName", place.name}});
    std::filesystem::create_directories(resources + "/qv");
    std::ofstream(resources + "/qv/icons.data") << icons.dump();
}

void MakeAll(const std::string& art, const std::string& resources, const std::string& folder, const std::string& tool) {
    const auto start = std::chrono::steady_clock::now();
    const auto recipes = ReadRecipes(art);
    Shelf shelf(folder, Sources(tool));
    auto pictures = PaintAll(recipes, shelf);
    auto [items, scenery] = PaintGround(art, resources, shelf);
    shelf.Tidy();
    std::map<std::string, size_t> known;
    for (size_t k = 0; k < recipes.size(); ++k) {
        const Recipe& recipe = recipes[k];
        const std::string look = recipe.Text() + Wishes(recipe.border).dump() + (recipe.seamless ? "seamless" : "");
        const auto [found, fresh] = known.emplace(look, items.size());
        if (fresh) items.push_back({{}, std::move(pictures[k]), recipe.border, recipe.seamless});
        auto& places = items[found->second].places;
        places.push_back({recipe.name});
        if (const auto more = scenery.find(recipe.name); more != scenery.end())
            places.insert(places.end(), more->second.begin(), more->second.end());
    }
    WriteIcons(resources, items);
    WriteBook(resources + "/pictures", items);
    std::printf("%zu different pictures in %.1f s\n", items.size(),
                std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
}

}  // namespace

int main(int count, char** words) try {
    const std::vector<std::string> wishes(words + 1, words + count);
    if (wishes.size() == 3 && wishes[0] == "--sounds") {
        WriteSounds(wishes[1], wishes[2]);
    } else if (wishes.size() == 4 && wishes[0] == "--sheet") {
        WriteSheet(wishes[1], wishes[2], wishes[3]);
    } else if (wishes.size() == 4) {
        MakeAll(wishes[0], wishes[1], wishes[2], wishes[3]);
    } else {
        std::fprintf(stderr, "see the top of tools/art/main.cpp\n");
        return 2;
    }
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
