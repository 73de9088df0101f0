// The atlas from which all text is drawn: each glyph once, as the signed distances to its outline. Every text size,
// outline and fattening comes from those distances, so a glyph is drawn when it is first laid out and never again.
// Lengths are in em unless said otherwise.
#pragma once
#include <cstdint>
#include <vector>
#include "engine/base/geometry.h"

struct FT_FaceRec_;

struct GlyphCell {                             // a glyph's place in the atlas, its margin included
    std::int16_t sheet = -1;                   // -1: nothing to draw
    std::uint16_t x = 0, y = 0, w = 0, h = 0;  // texels from the upper left
    Vec2 corner;                               // of its lower left, from the pen
    Vec2 Size() const;
};

class GlyphAtlas {
public:
    static constexpr int kSheet = 1024;  // texels; room for about 500 Latin or 260 Chinese glyphs
    static constexpr int kEm = 48;       // texels an em
    static constexpr int kReach = 8;     // texels to which distances go: 0.167 em. 128 is the edge.

    struct Sheet {
        std::vector<std::uint8_t> texels;  // the top row first
        int top = 0, bottom = 0;           // rows that changed since Uploaded()
        void Uploaded() { top = bottom = 0; }
    };
    std::vector<Sheet> sheets;

    GlyphCell Add(FT_FaceRec_* face, std::uint32_t glyph);

private:
    int x_ = 0, y_ = 0, row_ = 0;  // where the next one goes, and how high its row is so far
};

GlyphAtlas& Glyphs();

inline Vec2 GlyphCell::Size() const {
    return Vec2{static_cast<float>(w), static_cast<float>(h)} * (1.0 / GlyphAtlas::kEm);
}
