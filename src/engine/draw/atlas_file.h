// Atlas files: pictures by name on a few large pages, as the art tool writes them and the game loads them. A folder
// holds atlas.json, which says where each picture stands, and one file a page with its smaller levels ready made. Only
// the standard library, JSON and LZ4 are needed here: the tool compiles this file by itself.
#pragma once
#include <array>
#include <cstdint>
#include <filesystem>
#include <string>
#include <tl/expected.hpp>
#include <vector>
#include "engine/base/geometry.h"

struct AtlasFile {
    static constexpr int kSize = 2048;  // texels of a page's side
    static constexpr int kLevels = 4;   // each has half the side of the last
    static constexpr int kMostPages = 32;

    struct Picture {
        std::string name;
        int page = 0;
        int x = 0, y = 0, width = 0, height = 0;  // texels, from the upper left
        Rect box;                                 // where they stand around the pivot, in reference pixels, y up
        Rect border;                              // how much of each side keeps its size when stretched; the same
    };
    using Page = std::array<std::vector<std::uint8_t>, kLevels>;  // RGBA, alpha multiplied in, top row first

    std::vector<Picture> pictures;
    int pages = 0;

    using Done = tl::expected<void, std::string>;  // nothing, or what was wrong with which file
    static Done Write(const std::filesystem::path& folder, const AtlasFile& atlas);
    static Done WritePage(const std::filesystem::path& folder, int page, const Page& levels);
    static tl::expected<AtlasFile, std::string> Read(const std::filesystem::path& folder);
    static tl::expected<Page, std::string> ReadPage(const std::filesystem::path& folder, int page);  // from any thread
};
