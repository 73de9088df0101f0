#include "engine/text/fonts.h"
#include <ft2build.h>
#include <stdexcept>
#include FT_FREETYPE_H
#include <hb-ot.h>

static FT_Library Library() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

Face::Face(const std::string& file, int index, bool fatten) : fatten(fatten) {
    if (FT_New_Face(Library(), file.c_str(), index, &face_) != 0) throw std::runtime_error("no font in " + file);
    FT_Set_Pixel_Sizes(face_, 0, GlyphAtlas::kEm);
    hb_blob_t* blob = hb_blob_create_from_file(file.c_str());
    hb_face_t* face = hb_face_create(blob, static_cast<unsigned>(index));
    shaper = hb_font_create(face);  // Much faster than hb_ft_font_create, which reads through FreeType.
    hb_face_destroy(face);
    hb_blob_destroy(blob);
    unit = 1.0F / static_cast<float>(face_->units_per_EM);
    ascent = static_cast<float>(face_->ascender) * unit;
    descent = static_cast<float>(face_->descender) * unit;
    for (char32_t c = 0; c < 128; ++c) ascii_[c] = Finds(c);
}
Face::~Face() {
    hb_font_destroy(shaper);
    FT_Done_Face(face_);
}

bool Face::Finds(char32_t c) const {
    hb_codepoint_t glyph = 0;
    return hb_font_get_nominal_glyph(shaper, c, &glyph);
}
const GlyphCell& Face::Get(std::uint32_t glyph) {
    const auto [i, fresh] = cells_.try_emplace(glyph);
    if (fresh) i->second = Glyphs().Add(face_, glyph);
    return i->second;
}

Face* Font::For(char32_t c) const {
    if (c == U'…' && own) return own.get();
    for (const auto& face : faces)
        if (face->Has(c)) return face.get();
    return faces.front().get();
}
bool Font::Has(char32_t c) const {
    return std::any_of(faces.begin(), faces.end(), [&](auto& face) { return face->Has(c); });
}
