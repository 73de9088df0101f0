// Decodes downloaded pictures: PNG or JPEG.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <tl/expected.hpp>
#include <vector>

struct PictureFile {
    int width = 0, height = 0;
    std::vector<std::uint8_t> rgba;  // Premultiplied, top row first.

    static tl::expected<PictureFile, std::string> Read(std::string_view bytes);
};
