// Rich text: reads the tags, shapes, breaks into lines and places each character in a rectangle.
// Shaping happens once for each text; another width, size or alignment only breaks and places anew.
//
// Tags: size, color, mspace, voffset, indent, align, font, material, gradient and link, each with its closing tag;
// sprite, space and pos stand alone. A closing tag gives back only what its own kind had changed; one without an
// opening tag vanishes. What is no tag of ours is text. Lengths are 12, 12px, 1.5em or 150%; indent is a column, where
// the text goes on and the lines that follow begin.
#pragma once
#include <optional>
#include "engine/text/text_book.h"

class RichText {
public:
    static constexpr float kEndless = 1e9F;  // a width at which only the text's own line ends break
    enum class LineEnd : std::uint8_t { Never, Letter, Word, Phrase, Sentence };  // how well a line ends somewhere
    struct Character {
        char32_t code;  // U+FFFC: an icon
        std::int32_t span = 0;
        std::int32_t glyph = 0;  // the first of its own; those of the next character follow
        float advance = 0;       // em
        std::uint8_t level = 0;  // odd: right to left
        bool blank = false;
        LineEnd end = LineEnd::Never;  // after it
        std::int32_t line = 0;
        Rect box{};  // from pen to pen, as high as its line
        float baseline = 0;
    };
    struct Line {
        int first = 0, end = 0;
        int ink_end = 0;  // without the blanks at its end
        float width = 0, height = 0;
        float size = 0;  // of its largest letters
    };
    struct Glyph {  // corners and colours may be changed until the text is placed again
        std::int32_t character;
        float size;
        const TextLook* look;
        const TextIcon* icon;  // instead of a letter
        GlyphCell cell;
        bool fatten;
        Vec2 corner[4];  // lower left, lower right, upper right, upper left
        Color color[4];
    };
    struct Extent {
        Vec2 size;
        int lines = 0;
        float shortest = kEndless;  // of the lines
        bool word_broken = false;   // a word was longer than a line
    };
    float word_gap = 0;  // em, added to each blank

    void Set(std::string_view text, const TextStyle& style, bool tags = true);  // no tags: what players wrote, as it is
    Extent Measure(float width, float size, LineEnd worst = LineEnd::Word) const;
    // The largest size, in halves, at which all stands in the box and no word is broken; `least` when none does.
    float Fit(Vec2 box, float least, float most, bool wrap = true) const;
    void Place(const Rect& box, float size, Vec2 align, bool wrap = true);  // align: (0, 1) is the upper left

    const std::string* LinkAt(Vec2 point) const;
    Rect Bounds() const;  // of all that was placed, blanks at line ends left out
    const std::vector<Character>& Characters() const { return characters_; }
    const std::vector<Line>& Lines() const { return lines_; }
    std::vector<Glyph> glyphs;

private:
    struct Length {
        float em = 0, px = 0;
        float At(float size) const { return em * size + px; }
        static std::optional<Length> From(std::string_view text);  // 12, 12px, 1.5em, 150%
    };
    struct Span {  // what a stretch of characters has in common
        const Font* font = nullptr;
        const TextLook* look = nullptr;
        const TextGradient* gradient = nullptr;
        const TextIcon* icon = nullptr;
        Color color;
        Length size{1, 0}, fixed, lift, indent;
        Length gap;               // before its first character
        bool from_start = false;  // the gap counts from the line's start
        float align = -1;         // below 0: as the whole text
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
    float Width(const Character& c, float size) const;  // at its own size
    float Step(int i, float x, float size) const;       // where the pen stands after character i
    Line LineOf(int first, int end, float size) const;
    template <class F>
    Extent Break(float width, float size, LineEnd worst, F line) const;
    void PlaceLine(const Line& line, float left, float top, float baseline, float size);
    void PlaceGlyphs(int i, float pen, float size);
    const Span& HeadOf(const Line& line) const;

    std::vector<Character> characters_;
    std::vector<Span> spans_;
    std::vector<Shaped> shaped_;
    std::vector<Line> lines_;
    std::vector<std::string> links_;
    std::vector<std::shared_ptr<const TextIcon>> icons_;
    float line_ = 0;
    bool bidi_ = false;
};
