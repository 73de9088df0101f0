// Loads the colour emoji from which most pictures are made. A glyph is named by its code points: "1f955",
// "1f478-1f3fb". Not thread-safe: each painter has its own GlyphBook.
#pragma once
#include "picture.h"

class GlyphBook {
public:
    GlyphBook();
    ~GlyphBook();
    GlyphBook(const GlyphBook&) = delete;

    // Returns the glyph without empty borders. The font has only one size, about 136 pixels. Throws an error if the
    // font lacks the glyph.
    Picture Load(const std::string& sequence) const;

private:
    struct Font;
    std::unique_ptr<Font> font_;
};
