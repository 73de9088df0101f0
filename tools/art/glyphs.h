// The colour glyphs that most pictures start from. A glyph is named by its code points: "1f955", "1f478-1f3fb".
// Not shared between threads: each painter has a book of its own.
#pragma once
#include "picture.h"

class GlyphBook {
public:
    GlyphBook();
    ~GlyphBook();
    GlyphBook(const GlyphBook&) = delete;

    // Trimmed, at the font's one size of about 136 pixels. Throws when the font lacks it.
    Picture Load(const std::string& sequence) const;

private:
    struct Font;
    std::unique_ptr<Font> font_;
};
