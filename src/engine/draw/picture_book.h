// Picture books: all pictures of the game by name, as the art tool writes them. A folder holds pictures.json, which
// says where each picture stands around its pivot, and pictures.lz4 with their texels, each sheet packed by itself, so
// that the game reads only what it shows. Only the standard library, JSON and LZ4 are needed here: the tool compiles
// this file by itself.
#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <tl/expected.hpp>
#include <vector>
#include "engine/base/geometry.h"

struct PictureBook {
    static constexpr int kMost = 1024;  // texels of a sheet's side
    static constexpr int kStep = 8;     // both sides of a sheet are multiples of this
    static constexpr int kMargin = 4;   // around each picture: neighbours stay apart down to an eighth of their size

    using Texels = std::vector<std::uint8_t>;  // RGBA, alpha multiplied in, top row first
    struct Sheet {                             // a picture's texels with a margin around them
        int width = 0, height = 0;
        std::uint64_t at = 0, packed = 0;  // bytes in the file
    };
    struct Picture {
        std::string name;
        int sheet = 0;                            // several pictures may look the same
        int x = 0, y = 0, width = 0, height = 0;  // its texels there, from the upper left
        Rect box;                                 // where they stand around the pivot, in reference pixels, y up
        Rect border;                              // how much of each side keeps its size when stretched; the same
    };
    std::vector<Sheet> sheets;
    std::vector<Picture> pictures;

    // A picture with its margin: empty, or, where others meet it edge to edge, its rim once more.
    static Texels WithMargin(const Texels& picture, int width, int height, bool seamless, Sheet& sheet);
    static Texels Halved(const std::uint8_t* picture, int width, int height);  // each texel the average of four

    // What went wrong names the file. Writing finds out itself where each sheet stands in the file.
    using Done = tl::expected<void, std::string>;
    static Done Write(const std::filesystem::path& folder, PictureBook book, const std::vector<Texels>& texels);
    static tl::expected<PictureBook, std::string> Read(const std::filesystem::path& folder);
    static tl::expected<Texels, std::string> ReadSheet(const std::filesystem::path& folder, const Sheet& sheet);
};
