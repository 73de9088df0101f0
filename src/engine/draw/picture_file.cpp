#include "engine/draw/picture_file.h"
#include <SDL_image.h>
#include <png.h>
#include <algorithm>
#include <memory>

namespace {
// Highest width and height in pixels. Without a limit, a small file could claim a size that fills the memory.
constexpr int kLargest = 4096;

using Read = tl::expected<PictureFile, std::string>;
Read Refused(const std::string& why) { return tl::unexpected("not a valid picture: " + why); }

Read ReadPng(std::string_view bytes) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) return Refused(image.message);
    if (std::max(image.width, image.height) > kLargest) {
        png_image_free(&image);
        return Refused("it is too large");
    }
    image.format = PNG_FORMAT_RGBA;
    PictureFile read{static_cast<int>(image.width), static_cast<int>(image.height), {}};
    read.rgba.resize(PNG_IMAGE_SIZE(image));
    if (!png_image_finish_read(&image, nullptr, read.rgba.data(), 0, nullptr)) return Refused(image.message);
    return read;
}

// The larger side in pixels, read from the header without decoding the picture. 0 if this is no JPEG.
int SideOfJpeg(std::string_view bytes) {
    const auto two = [&](std::size_t at) {
        return static_cast<std::uint8_t>(bytes[at]) << 8 | static_cast<std::uint8_t>(bytes[at + 1]);
    };
    if (!bytes.starts_with("\xFF\xD8")) return 0;
    for (std::size_t at = 2; at + 9 <= bytes.size(); at += 2 + static_cast<std::size_t>(two(at + 2))) {
        const int kind = two(at) - 0xFF00;
        if (kind < 0) break;
        if (kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC)
            return std::max(two(at + 7), two(at + 5));
    }
    return 0;
}

Read ReadJpeg(std::string_view bytes) {
    const int side = SideOfJpeg(bytes);
    if (side == 0) return Refused("neither a PNG nor a JPEG");
    if (side > kLargest) return Refused("it is too large");
    using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
    const Surface image(IMG_LoadTyped_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1, "JPG"),
                        &SDL_FreeSurface);
    if (!image) return Refused(IMG_GetError());
    const Surface rgba(SDL_ConvertSurfaceFormat(image.get(), SDL_PIXELFORMAT_RGBA32, 0), &SDL_FreeSurface);
    if (!rgba) return Refused(SDL_GetError());
    PictureFile read{rgba->w, rgba->h, {}};
    for (int y = 0; y < rgba->h; ++y) {
        const auto* row = static_cast<const std::uint8_t*>(rgba->pixels) + y * rgba->pitch;
        read.rgba.insert(read.rgba.end(), row, row + rgba->w * 4);
    }
    return read;
}
}  // namespace

tl::expected<PictureFile, std::string> PictureFile::Read(std::string_view bytes) {
    // Reads PNGs with libpng, as SDL_image hangs if a PNG is cut off.
    auto read = bytes.starts_with("\x89PNG") ? ReadPng(bytes) : ReadJpeg(bytes);
    if (!read) return read;
    auto& rgba = read->rgba;
    for (std::size_t i = 0; i < rgba.size(); ++i)
        if (i % 4 != 3) rgba[i] = static_cast<std::uint8_t>((rgba[i] * rgba[i | 3] + 127) / 255);
    return read;
}
