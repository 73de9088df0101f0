// A Face is one font file. A Font is a list of faces; text styles and tags refer to it by name. The first face sets the
// line height, the others are fallbacks, in this order, for characters that the first one lacks. Lengths are in em.
#pragma once
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>
#include "engine/text/glyph_atlas.h"

struct hb_font_t;

class Face {
public:
    Face(const std::string& file, int index, bool fatten);  // Throws if the file can't be read as a font.
    Face(const Face&) = delete;
    ~Face();

    bool Has(char32_t c) const { return c < 128 ? ascii_[c] : Finds(c); }
    const GlyphCell& Get(std::uint32_t glyph);  // The glyph's place in the atlas. Adds the glyph at its first use.

    hb_font_t* shaper = nullptr;    // HarfBuzz font. Its lengths are in font units.
    float unit = 0;                 // Length of one font unit, in em.
    float ascent = 0, descent = 0;  // `descent` is negative.
    // True if a TextLook may draw the letters thicker. False, for example, for Chinese faces: their strokes would run
    // together.
    bool fatten;

private:
    bool Finds(char32_t c) const;
    bool ascii_[128];
    FT_FaceRec_* face_ = nullptr;
    std::unordered_map<std::uint32_t, GlyphCell> cells_;
};

struct Font {
    std::vector<std::shared_ptr<Face>> faces;
    // The face made for the current language; null if there is none. "…" always comes from this face, because the
    // height of the dots depends on the language.
    std::shared_ptr<Face> own;
    const Face& Main() const { return *faces.front(); }
    Face* For(char32_t c) const;  // The first face with this character; Main() if there is none.
    bool Has(char32_t c) const;
};
