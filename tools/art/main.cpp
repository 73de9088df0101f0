// Makes the game's pictures from art/:
//   art_tool ART RESOURCES SHELF TOOL       all of them, into RESOURCES/atlas; SHELF keeps what needs no new painting, TOOL
//                                           is this tool's folder of sources, whose changes paint everything anew
//   art_tool --sheet ART NAMES FILE.png     a contact sheet of the pictures whose names match ("PR_.*")

#include "atlas.h"
#include "sheet.h"
#include "studio.h"

#include <chrono>
#include <cstdio>
#include <filesystem>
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

void MakeAll(const std::string& art, const std::string& resources, const std::string& shelf, const std::string& tool) {
    const auto start = std::chrono::steady_clock::now();
    const auto recipes = ReadRecipes(art);
    auto pictures = PaintAll(recipes, shelf, Sources(tool));
    std::vector<Item> items;
    std::map<std::string, size_t> known;
    for (size_t k = 0; k < recipes.size(); ++k) {
        const auto [found, fresh] = known.emplace(recipes[k].Text(), items.size());
        if (fresh) items.push_back({{recipes[k].name}, std::move(pictures[k]), recipes[k].border});
        else items[found->second].names.push_back(recipes[k].name);
    }
    const int pages = WriteAtlas(resources + "/atlas", items);
    std::printf("%zu pictures on %d pages in %.1f s\n", recipes.size(), pages, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
}

}  // namespace

int main(int count, char** words) try {
    const std::vector<std::string> wishes(words + 1, words + count);
    if (wishes.size() != 4) {
        std::fprintf(stderr, "see the top of tools/art/main.cpp\n");
        return 2;
    }
    if (wishes[0] == "--sheet") WriteSheet(wishes[1], wishes[2], wishes[3]);
    else MakeAll(wishes[0], wishes[1], wishes[2], wishes[3]);
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
