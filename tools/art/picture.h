// Pictures in memory, and effects for whole pictures. A pixel has 32 bits, with alpha in the highest byte, and is
// premultiplied. Cairo and FreeType's colour glyphs use the same format.
#pragma once
#include <cairo.h>

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct Hue {
    double r = 0, g = 0, b = 0;  // 0 to 1.

    static Hue Parse(const std::string& hex);  // `hex`: "#RRGGBB".
    std::string Hex() const;
    Hue Mix(const Hue& other, double share) const;
    Hue Light(double share) const;  // Mixes in warm light.
    Hue Dark(double share) const;   // Mixes in a cool shadow.
};

const Hue kInk = {0x4A / 255.0, 0x2A / 255.0, 0x1A / 255.0};

class Picture {
public:
    int width = 0, height = 0;
    std::vector<uint32_t> pixels;

    Picture() = default;
    Picture(int w, int h) : width(w), height(h), pixels(size_t(w) * h) {}

    bool Empty() const { return width <= 0 || height <= 0; }
    uint32_t& At(int x, int y) { return pixels[size_t(y) * width + x]; }
    uint32_t At(int x, int y) const { return pixels[size_t(y) * width + x]; }
    int Alpha(int x, int y) const { return x < 0 || y < 0 || x >= width || y >= height ? 0 : int(At(x, y) >> 24); }

    // Cuts off empty borders. `left` and `top` return how many pixels were cut off there.
    Picture Trimmed(int& left, int& top) const;
    Picture Trimmed() const;
    Picture Half() const;  // At half the width and height, as for a mipmap.

    void SavePng(const std::string& path) const;
};

using Surface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;
using Cairo = std::unique_ptr<cairo_t, decltype(&cairo_destroy)>;
// The surface uses the picture's own pixels, so the picture must live longer.
Surface SurfaceOf(Picture& picture);
Cairo PaintOn(const Surface& surface);

// One channel of a picture, with values from 0 to 1.
struct Sheet {
    int width = 0, height = 0;
    std::vector<float> values;
    float At(int x, int y) const {
        return x < 0 || y < 0 || x >= width || y >= height ? 0.0F : values[size_t(y) * width + x];
    }
};
Sheet AlphaOf(const Picture& picture);
Sheet Blurred(const Sheet& sheet, double sigma);

// Enlarges a picture and sharpens its edges.
Picture Enlarged(const Picture& small, double factor);
// Fills holes of fewer than `pixels` pixels with the colour around them. Otherwise, Outlined() would fill them with
// ink.
void FillHoles(Picture& picture, int pixels);
// Adds light at the upper left edges and shade at the lower right ones. Lengths are in pixels.
void Bevel(Picture& picture, double blur, double shift);
// Adds an outline around the picture, which becomes larger.
Picture Outlined(const Picture& picture, double line, const Hue& ink = kInk);

// Changes the colours, depending on brightness. `look`: "gold", "grey", "clay", "wood", "stone", "silver", "faded",
// "fire" or "#RRGGBB".
void Recolour(Picture& picture, const std::string& look);
