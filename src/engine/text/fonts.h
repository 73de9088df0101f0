// Faces and fonts. A face is one font file; a font is the name that styles and tags use, and a list of faces: the first
// gives the line height, the others help out, in order, with characters that it lacks. Lengths are in em.
#pragma once
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>
#include "engine/text/glyph_atlas.h"

struct hb_font_t;

class Face {
public:
    Face(const std::string& file, int index, bool fatten);  // throws when there is no font in the file
    Face(const Face&) = delete;
    ~Face();

    bool Has(char32_t c) const { return c < 128 ? ascii_[c] : Finds(c); }
    const GlyphCell& Get(std::uint32_t glyph);  // draws it into the atlas when it is new

    hb_font_t* shaper = nullptr;    // in font units
    float unit = 0;                 // one font unit
    float ascent = 0, descent = 0;  // descent is negative
    bool fatten;                    // strokes that would clog (Chinese, Japanese, Korean) are never made thicker

private:
    bool Finds(char32_t c) const;
    bool ascii_[128];
    FT_FaceRec_* face_ = nullptr;
    std::unordered_map<std::uint32_t, GlyphCell> cells_;
};

struct Font {
    std::vector<std::shared_ptr<Face>> faces;
    std::shared_ptr<Face> own;  // made for the language: its dots stand where that has them
    const Face& Main() const { return *faces.front(); }
    Face* For(char32_t c) const;  // the first that has it, else the main one
    bool Has(char32_t c) const;
};
