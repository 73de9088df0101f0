// A picture in memory and what the painter does with whole pictures. Pixels are 32 bits, alpha on top, colours
// already multiplied by alpha: the form that cairo and FreeType's colour glyphs share.
#pragma once
#include <cairo.h>

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct Hue {
    double r = 0, g = 0, b = 0;  // 0 to 1

    static Hue Parse(const std::string& hex);  // "#RRGGBB"
    std::string Hex() const;
    Hue Mix(const Hue& other, double share) const;
    Hue Light(double share) const;  // towards warm light
    Hue Dark(double share) const;   // towards cool shade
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

    // Cuts away what is empty around the picture and tells by how much at the left and the top.
    Picture Trimmed(int& left, int& top) const;
    Picture Trimmed() const;
    Picture Half() const;  // the next smaller mip level

    void SavePng(const std::string& path) const;
};

using Surface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;
using Cairo = std::unique_ptr<cairo_t, decltype(&cairo_destroy)>;
// The surface borrows the picture's pixels.
Surface SurfaceOf(Picture& picture);
Cairo PaintOn(const Surface& surface);

// One channel of a picture, as numbers from 0 to 1.
struct Sheet {
    int width = 0, height = 0;
    std::vector<float> values;
    float At(int x, int y) const {
        return x < 0 || y < 0 || x >= width || y >= height ? 0.0F : values[size_t(y) * width + x];
    }
};
Sheet AlphaOf(const Picture& picture);
Sheet Blurred(const Sheet& sheet, double sigma);

// Enlarges and keeps edges sharp: a soft enlargement whose edges are then pulled together.
Picture Enlarged(const Picture& small, double factor);
// Gaps of fewer pixels than this take the colour around them, so that no outline clots in them.
void FillHoles(Picture& picture, int pixels);
// Light on the upper left edges, shade on the lower right ones. Lengths in pixels.
void Bevel(Picture& picture, double blur, double shift);
// The picture with an ink line around it, and room for it.
Picture Outlined(const Picture& picture, double line, const Hue& ink = kInk);

// Recolours by brightness: "gold", "grey", "clay", "wood", "stone", "silver", "faded" or "#RRGGBB".
void Recolour(Picture& picture, const std::string& look);
