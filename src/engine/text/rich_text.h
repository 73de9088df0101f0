// Rich text: text with tags, laid out in a rectangle. Set() reads the tags and shapes the text, which means that it
// finds the glyphs of all characters. Place() breaks the text into lines and places the glyphs; for another width, size
// or alignment, only Place() is needed again.
//
// Tags with a closing tag: size, color, mspace, voffset, indent, align, font, material, gradient and link. Tags without
// one: sprite, space and pos. A closing tag restores only what the same kind of tag has changed; without an opening tag
// it is ignored. Unknown tags are shown as text. Lengths are written as 12, 12px, 1.5em or 150%. After <indent=45px>,
// the text continues 45 pixels from the start of the line, and all following lines start there.
#pragma once
#include <optional>
#include "engine/text/text_book.h"

class RichText {
public:
    static constexpr float kEndless = 1e9F;  // Unlimited width: lines end only at line breaks in the text.
    // Quality of a possible line break: forbidden, inside a word, or after a word, phrase or sentence.
    enum class BreakQuality : std::uint8_t { Never, Letter, Word, Phrase, Sentence };
    struct Character {
        char32_t code;  // U+FFFC for an icon.
        std::int32_t span = 0;
        // Index of the first glyph in `shaped_`. The character's glyphs end where those of the next character begin.
        std::int32_t glyph = 0;
        float advance = 0;       // In em.
        std::uint8_t level = 0;  // Bidi level. Odd: right to left.
        bool blank = false;
        BreakQuality end = BreakQuality::Never;  // Quality of a line break after this character.
        std::int32_t line = 0;
        Rect box{};  // As wide as the character's advance, as high as its line.
        float baseline = 0;
    };
    struct Line {
        int first = 0, end = 0;
        int ink_end = 0;  // Like `end`, but without trailing spaces.
        float width = 0, height = 0;
        float size = 0;  // Font size of the largest letters.
    };
    // Callers may change corners and colours, for example to animate letters. The next Place() discards these changes.
    struct Glyph {
        std::int32_t character;
        float size;
        const TextLook* look;
        const TextIcon* icon;  // Null for a letter.
        GlyphCell cell;
        bool fatten;
        Vec2 corner[4];  // Lower left, lower right, upper right, upper left.
        Color color[4];
    };
    struct Extent {
        Vec2 size;
        int lines = 0;
        float shortest = kEndless;  // Width of the shortest line.
        // True if a line had to end at a worse place than allowed, for example inside a word.
        bool word_broken = false;
    };
    float word_gap = 0;  // In em. Added to each space.

    // `tags`: false shows tags as text. Used for names that players have chosen.
    void Set(std::string_view text, const TextStyle& style, bool tags = true);
    // `worst`: lines end only at places of at least this quality. Only a line without such a place ends elsewhere.
    Extent Measure(float width, float size, BreakQuality worst = BreakQuality::Word) const;
    // Returns the largest size, in steps of 0.5, at which the text fits into the box without a broken word. Returns
    // `least` if no size fits.
    float Fit(Vec2 box, float least, float most, bool wrap = true) const;
    void Place(const Rect& box, float size, Vec2 align, bool wrap = true);  // `align`: (0, 1) is the upper left.

    const std::string* LinkAt(Vec2 point) const;
    Rect Bounds() const;  // Encloses the placed text, without spaces at line ends.
    const std::vector<Character>& Characters() const { return characters_; }
    const std::vector<Line>& Lines() const { return lines_; }
    std::vector<Glyph> glyphs;

private:
    struct Length {
        float em = 0, px = 0;
        float At(float size) const { return em * size + px; }
        static std::optional<Length> From(std::string_view text);  // Such as 12, 12px, 1.5em or 150%.
    };
    struct Span {  // Consecutive characters with the same format.
        const Font* font = nullptr;
        const TextLook* look = nullptr;
        const TextGradient* gradient = nullptr;
        const TextIcon* icon = nullptr;
        Color color;
        // Set by the tags size, mspace, voffset and indent, in this order.
        Length size{1, 0}, fixed, lift, indent;
        Length gap;               // Space before the span's first character.
        bool from_start = false;  // True if `gap` is measured from the start of the line.
        float align = -1;         // -1: the alignment passed to Place().
        int link = -1;
        float Start(float all) const { return indent.At(size.At(all)); }
    };
    struct Shaped {
        std::uint32_t id;
        float advance, dx, dy;
        Face* face;
    };
    class Tags;

    void FindLevels();
    std::vector<bool> WithinWords() const;
    void Shape();
    void ShapeRun(int first, int end, Face* face, std::uint32_t script);
    float Width(const Character& c, float size) const;  // `size`: font size of the character.
    // Returns the pen position after character `i`. `x`: the position before it.
    float Step(int i, float x, float size) const;
    Line LineOf(int first, int end, float size) const;
    template <class F>
    Extent Break(float width, float size, BreakQuality worst, F line) const;
    void PlaceLine(const Line& line, float left, float top, float baseline, float size);
    void PlaceGlyphs(int i, float pen, float size);
    const Span& HeadOf(const Line& line) const;

    std::vector<Character> characters_;
    std::vector<Span> spans_;
    std::vector<Shaped> shaped_;
    std::vector<Line> lines_;
    std::vector<std::string> links_;
    std::vector<std::shared_ptr<const TextIcon>> icons_;
    float line_height_ = 0;
    bool bidi_ = false;
};
