/*
 * Turns the code points of an emoji into a picture. HarfBuzz finds the one glyph for the whole
 * sequence, FreeType loads its colour bitmap, and the copy is trimmed. The font is opened once,
 * and both libraries share its face, whose glyph slot each Load overwrites.
 */
#include "glyphs.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb-ft.h>

#include <cstring>
#include <stdexcept>

namespace {
constexpr const char* kFontFile = "/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf";
}

struct GlyphBook::Font {
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    hb_font_t* shaper = nullptr;
};

GlyphBook::GlyphBook() : font_(std::make_unique<Font>()) {
    if (FT_Init_FreeType(&font_->library) || FT_New_Face(font_->library, kFontFile, 0, &font_->face) ||
        FT_Select_Size(font_->face, 0))
        throw std::runtime_error(std::string("cannot open ") + kFontFile);
    font_->shaper = hb_ft_font_create_referenced(font_->face);
}

// Releases in the reverse order of creation, since the shaper refers to the face and the face
// belongs to the library.
GlyphBook::~GlyphBook() {
    hb_font_destroy(font_->shaper);
    FT_Done_Face(font_->face);
    FT_Done_FreeType(font_->library);
}

Picture GlyphBook::Load(const std::string& sequence) const {
    hb_buffer_t* buffer = hb_buffer_create();
    // For "1f478-1f3fb" this adds the hexadecimal numbers at 0 and 6; the last piece ends at the
    // string's end.
    for (size_t at = 0; at < sequence.size();) {
        const size_t end = std::min(sequence.find('-', at), sequence.size());
        hb_buffer_add(buffer, uint32_t(std::stoul(sequence.substr(at, end - at), nullptr, 16)), unsigned(at));
        at = end + 1;
    }
    hb_buffer_set_content_type(buffer, HB_BUFFER_CONTENT_TYPE_UNICODE);
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(font_->shaper, buffer, nullptr, 0);
    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
    // A sequence that the font cannot join gives several glyphs, and glyph 0 means a missing one.
    // Both end in the error below.
    const unsigned index = count == 1 ? glyphs[0].codepoint : 0;
    hb_buffer_destroy(buffer);
    if (!index || FT_Load_Glyph(font_->face, index, FT_LOAD_COLOR))
        throw std::runtime_error("the font has no emoji " + sequence);

    const FT_Bitmap& bitmap = font_->face->glyph->bitmap;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA)
        throw std::runtime_error("the font has no colours for the emoji " + sequence);
    Picture picture(int(bitmap.width), int(bitmap.rows));
    // Copies row by row, because the bitmap's rows may be padded.
    for (int y = 0; y < picture.height; ++y)
        std::memcpy(&picture.At(0, y), bitmap.buffer + ptrdiff_t(y) * bitmap.pitch, size_t(picture.width) * 4);
    return picture.Trimmed();
}
