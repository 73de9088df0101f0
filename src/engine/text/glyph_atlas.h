// The glyph atlas, from which all text is drawn. Each glyph is stored once, as a signed distance field: every pixel
// holds its distance to the glyph's outline. All text sizes, outlines and thicker letters are made from these
// distances, so a glyph is rendered only once, when a text first uses it. Lengths are in em unless stated otherwise.
#pragma once
#include <cstdint>
#include <vector>
#include "engine/base/geometry.h"

struct FT_FaceRec_;

// Place of a glyph in the atlas, including its margin.
struct GlyphCell {
    std::int16_t sheet = -1;                   // -1 if there is nothing to draw.
    std::uint16_t x = 0, y = 0, w = 0, h = 0;  // In pixels, from the upper left corner.
    Vec2 corner;                               // Lower left corner, relative to the pen position on the baseline.
    Vec2 Size() const;
};

class GlyphAtlas {
public:
    static constexpr int kSheet = 1024;  // Width and height in pixels. Room for about 500 Latin or 260 Chinese glyphs.
    static constexpr int kEm = 48;       // Pixels per em.
    // Each pixel of the atlas stores its distance from the outline of the glyph: 128 on the outline, more inside, less
    // outside. kReach is the largest distance that a pixel can store, in pixels of the atlas.
    static constexpr int kReach = 8;

    // A square full of glyphs. It fills one colour channel of a texture page, so each page has room for four sheets.
    struct Sheet {
        std::vector<std::uint8_t> texels;  // Top row first.
        int top = 0, bottom = 0;           // Rows changed since Uploaded(): `top` to `bottom` - 1.
        void Uploaded() { top = bottom = 0; }
    };
    std::vector<Sheet> sheets;

    GlyphCell Add(FT_FaceRec_* face, std::uint32_t glyph);

private:
    // Position of the next glyph, and height of the current row so far.
    int x_ = 0, y_ = 0, row_ = 0;
};

GlyphAtlas& Glyphs();

inline Vec2 GlyphCell::Size() const {
    return Vec2{static_cast<float>(w), static_cast<float>(h)} * (1.0 / GlyphAtlas::kEm);
}
