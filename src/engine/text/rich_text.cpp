// Shaping, line breaking and placement. For the tags see tags.cpp.
#include "engine/text/rich_text.h"
#include <fribidi.h>
#include <hb.h>
#include <stdexcept>
#include <utility>

namespace {
constexpr char32_t kSoftHyphen = 0xAD;  // Visible only at the end of a line.
// Spaces after which a line may end. The no-break space U+00A0 isn't one of them.
bool Blank(char32_t c) { return c == ' ' || c == '\t' || c == 0x3000 || c == 0x200B; }
bool Binds(char32_t c) { return c == 0xA0 || c == 0x202F || c == 0x2060; }  // Forbids line breaks on both sides.
bool Wide(char32_t c) {                                                     // Chinese and Japanese characters.
    return (c >= 0x2E80 && c < 0xAC00) || (c >= 0xF900 && c < 0xFB00) || (c >= 0xFF00 && c < 0xFFA0) ||
           (c >= 0x20000 && c < 0x40000);
}
bool Katakana(char32_t c) { return c >= 0x30A1 && c < 0x30FD && c != U'・'; }
bool Cyrillic(char32_t c) { return c >= 0x400 && c < 0x530; }
bool Emoji(char32_t c) { return (c >= 0x2600 && c < 0x27C0) || (c >= 0x1F000 && c < 0x20000); }
bool RightToLeft(char32_t c) { return c >= 0x590 && (c < 0x900 || (c >= 0xFB1D && c < 0xFF00)); }
bool In(std::u32string_view set, char32_t c) { return set.find(c) != set.npos; }

// True if a line may end between `a` and `b`. Korean, like Latin, breaks only at spaces. Consecutive katakana are one
// word.
bool MayBreak(char32_t a, char32_t b) {
    if (Blank(a) || a == kSoftHyphen) return true;
    if (Binds(a) || Binds(b)) return false;
    if (a == '-') return b > '9';
    if ((!Wide(a) && !Wide(b)) || (Katakana(a) && Katakana(b))) return false;
    return !In(U"（「『【《〈〔“‘([", a) &&
           !In(U"、。，．！？：；）」』】》〉〕”’ー々…ぁぃぅぇぉっゃゅょァィゥェォッャュョ!?,.:;)]% ", b);
}

// True if a phrase ends between `a` and `b`. Chinese phrases end with punctuation. Japanese phrases also end where
// hiragana are followed by other characters, except after お and ご, which begin polite words. Always true for scripts
// with spaces.
bool EndsPhrase(char32_t a, char32_t b) {
    const auto kana = [](char32_t c) { return c >= 0x3041 && c < 0x3097; };
    return (!Wide(a) && !Wide(b)) || Blank(a) || In(U"、。，！？：；）」』】》〉〕”’…", a) ||
           (kana(a) && !kana(b) && a != U'お' && a != U'ご');
}

RichText::BreakQuality EndBetween(char32_t before, char32_t a, char32_t b) {
    using enum RichText::BreakQuality;
    if (!MayBreak(a, b)) return Never;
    if (a == kSoftHyphen) return Letter;
    if (In(U"。！？", a) || (Blank(a) && In(U".!?…", before))) return Sentence;
    return EndsPhrase(a, b) ? Phrase : Word;
}

// Additional space on each side of a letter, in em. Without this space, letters that are drawn thicker would touch.
float LetterPadding(const TextLook& look) { return look.empty() ? 0 : look.back().grow; }

hb_script_t ScriptOf(char32_t c) {
    static hb_unicode_funcs_t* const unicode = hb_unicode_funcs_get_default();
    if (c >= 0x80) return hb_unicode_script(unicode, c);
    return (c | 32) >= 'a' && (c | 32) <= 'z' ? HB_SCRIPT_LATIN : HB_SCRIPT_COMMON;
}
}  // namespace

// ---- shaping

void RichText::FindLevels() {
    bidi_ = std::any_of(characters_.begin(), characters_.end(), [](auto& c) { return RightToLeft(c.code); });
    if (!bidi_) return;
    const int n = static_cast<int>(characters_.size());
    std::vector<FriBidiChar> codes(characters_.size());
    std::vector<FriBidiCharType> types(characters_.size());
    std::vector<FriBidiLevel> levels(characters_.size());
    std::vector<FriBidiBracketType> brackets(characters_.size());
    for (int i = 0; i < n; ++i) codes[i] = characters_[i].code;
    fribidi_get_bidi_types(codes.data(), n, types.data());
    fribidi_get_bracket_types(codes.data(), n, types.data(), brackets.data());
    for (int i = 0, end = 0; i < n; i = end) {  // Each paragraph has its own direction.
        for (end = i; end < n && codes[end] != '\n';) ++end;
        end = std::min(end + 1, n);
        FriBidiParType direction = FRIBIDI_PAR_ON;
        if (!fribidi_get_par_embedding_levels_ex(&types[i], &brackets[i], end - i, &direction, &levels[i]))
            throw std::bad_alloc();
    }
    for (int i = 0; i < n; ++i) characters_[i].level = static_cast<std::uint8_t>(levels[i]);
}

// For each character: true if the next one belongs to the same word or phrase. Only for languages without spaces
// between words; false in all others.
std::vector<bool> RichText::WithinWords() const {
    std::vector<bool> within(characters_.size());
    const auto& words = Texts().words;
    if (words.Empty()) return within;
    std::u32string codes;
    for (const auto& c : characters_) codes += c.code;
    for (std::size_t i = 0; i < codes.size(); ++i) {
        if (!Wide(codes[i])) continue;
        for (std::size_t end = i + words.LongestAt({codes.data() + i, codes.size() - i}); end > i + 1; --end)
            within[end - 2] = true;
        if (i == 0 || EndsPhrase(codes[i - 1], codes[i])) continue;
        if (In(U"おご0123456789", codes[i - 1]) || !words.MayBeginLine({codes.data() + i, codes.size() - i}))
            within[i - 1] = true;
    }
    return within;
}

// Shapes the text in runs. All characters of a run have the same face, script and direction. Icons and line breaks are
// runs of their own.
void RichText::Shape() {
    FindLevels();
    const int n = static_cast<int>(characters_.size());
    const auto within = WithinWords();
    shaped_.reserve(characters_.size());
    Face* face = nullptr;
    const Font* font = nullptr;
    hb_script_t script = HB_SCRIPT_COMMON;
    int first = 0;
    for (int i = 0; i < n; ++i) {
        auto& c = characters_[i];
        const Span& span = spans_[c.span];
        c.blank = Blank(c.code);
        if (i + 1 < n) c.end = EndBetween(i > 0 ? characters_[i - 1].code : 0, c.code, characters_[i + 1].code);
        if (within[i]) c.end = std::min(c.end, BreakQuality::Letter);
        const bool little = c.code == ' ' && i > 0 && Cyrillic(characters_[i - 1].code) &&
                            (i == 1 || !Cyrillic(characters_[i - 2].code));
        // After a Russian word of one letter, avoids a line break: the word should be on the same line as the next one.
        if (little) c.end = std::min(c.end, BreakQuality::Word);
        Face* own = nullptr;
        hb_script_t s = HB_SCRIPT_COMMON;
        if (!span.icon && c.code != '\n') {
            s = ScriptOf(c.code);
            // Spaces and combining marks use the face of the previous character, if possible.
            const bool stays =
                face && font == span.font && (c.code == ' ' || s == HB_SCRIPT_INHERITED || c.code == 0x200D);
            own = stays && face->Has(c.code) ? face : span.font->For(c.code);
            // Players' names often contain emoji. If no font has them, show nothing instead of a box.
            if (Emoji(c.code) && !own->Has(c.code)) own = nullptr;
            if (s == HB_SCRIPT_INHERITED) s = HB_SCRIPT_COMMON;
        }
        const bool other_script = s != HB_SCRIPT_COMMON && script != HB_SCRIPT_COMMON && s != script;
        if (i > first && (own != face || other_script || !own || c.level != characters_[i - 1].level)) {
            ShapeRun(std::exchange(first, i), i, face, script);
            script = HB_SCRIPT_COMMON;
        }
        if (s != HB_SCRIPT_COMMON) script = s;
        face = own;
        font = span.font;
    }
    if (n > first) ShapeRun(first, n, face, script);
}

void RichText::ShapeRun(int first, int end, Face* face, std::uint32_t script) {
    const auto begin = static_cast<std::int32_t>(shaped_.size());
    for (int i = first; i < end; ++i) characters_[i].glyph = begin;
    if (!face) {
        const TextIcon* icon = spans_[characters_[first].span].icon;
        characters_[first].advance = icon ? icon->advance : 0;
        if (icon) shaped_.push_back({0, icon->advance, 0, 0, nullptr});
        return;
    }
    static hb_buffer_t* const buffer = hb_buffer_create();
    static std::vector<std::uint32_t> codes;
    codes.clear();
    for (int i = first; i < end; ++i) {
        const char32_t c = characters_[i].code;
        codes.push_back(c == 0x3000 || c == '\t' ? U' ' : c == kSoftHyphen ? U'-' : c);
    }
    const bool back = characters_[first].level & 1;
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf32(buffer, codes.data(), end - first, 0, end - first);
    hb_buffer_set_direction(buffer, back ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, script == HB_SCRIPT_COMMON ? HB_SCRIPT_LATIN : static_cast<hb_script_t>(script));
    // No ligatures, so that each character has a glyph of its own where possible.
    static const hb_feature_t apart{HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0U};
    hb_shape(face->shaper, buffer, &apart, 1);

    unsigned count = 0;
    const hb_glyph_info_t* info = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* at = hb_buffer_get_glyph_positions(buffer, nullptr);
    // Glyphs are stored in reading order. HarfBuzz returns those of right-to-left text in reverse.
    for (unsigned k = 0; k < count; ++k) {
        const unsigned g = back ? count - 1 - k : k;
        auto& c = characters_[first + static_cast<int>(info[g].cluster)];
        const float more = face->fatten && at[g].x_advance != 0 ? LetterPadding(*spans_[c.span].look) : 0;
        const float advance = static_cast<float>(at[g].x_advance) * face->unit + 2 * more;
        if (c.advance == 0) c.glyph = static_cast<std::int32_t>(shaped_.size());
        c.advance += advance;
        shaped_.push_back({info[g].codepoint, advance, static_cast<float>(at[g].x_offset) * face->unit + more,
                           static_cast<float>(at[g].y_offset) * face->unit, face});
    }
    // Characters without a glyph of their own, as in joined letters, get an empty range of glyphs.
    for (int i = end - 1, next = static_cast<int>(shaped_.size()); i >= first; --i) {
        auto& c = characters_[i];
        if (c.advance == 0 && c.glyph == begin && i > first) c.glyph = next;
        next = c.glyph;
    }
}

// ---- breaking

// The span of the line's first character. For an empty last line, the span of the text's last character.
const RichText::Span& RichText::HeadOf(const Line& line) const {
    return spans_[characters_[std::min(line.first, static_cast<int>(characters_.size()) - 1)].span];
}

// Additional width of spaces, in em: outlines of the letters on both sides make a space look narrower.
static float ExtraSpaceWidth(const TextLook& look) {
    float grow = 0;
    for (const auto& layer : look) grow = std::max(grow, layer.color ? layer.grow : 0);
    return grow / 2;
}

float RichText::Width(const Character& c, float size) const {
    if (c.code == kSoftHyphen) return 0;
    const Span& span = spans_[c.span];
    const float fixed = span.fixed.At(size), gap = c.blank ? (word_gap + ExtraSpaceWidth(*span.look)) * size : 0;
    if (fixed <= 0) return c.advance * size + gap;
    // If the tag mspace sets a fixed width, the digits of a clock don't move when they change. Punctuation gets half of
    // this width.
    return gap + (In(U":.,", c.code) ? fixed / 2 : fixed);
}
float RichText::Step(int i, float x, float size) const {
    const auto& c = characters_[i];
    const Span& s = spans_[c.span];
    const float px = s.size.At(size);
    if (i == 0 || characters_[i - 1].span != c.span) x = s.gap.At(px) + (s.from_start ? 0 : x);
    return x + Width(c, px);
}

RichText::Line RichText::LineOf(int first, int end, float size) const {
    Line l;
    l.first = first;
    l.end = l.ink_end = end;
    while (l.ink_end > first && (characters_[l.ink_end - 1].blank || characters_[l.ink_end - 1].code == '\n'))
        --l.ink_end;
    const Span& head = HeadOf(l);
    l.width = l.ink_end == first ? 0 : head.Start(size);
    l.size = 0;
    // The largest font size decides the height of the line. Icons and spaces count, too: some texts end a line with a
    // large space to make the line higher.
    float largest = 0;
    for (int i = first; i < end; ++i) {
        const auto& c = characters_[i];
        const Span& s = spans_[c.span];
        const float own = s.size.At(size);
        if (i < l.ink_end) l.width = Step(i, l.width, size);
        if (c.code != '\n') largest = std::max(largest, own);
        if (!c.blank && c.code != '\n' && !s.icon) l.size = std::max(l.size, own);
    }
    if (l.ink_end > first && l.ink_end < static_cast<int>(characters_.size())) {
        const auto& last = characters_[l.ink_end - 1];
        if (last.code == kSoftHyphen) l.width += last.advance * spans_[last.span].size.At(size);
    }
    if (largest == 0) largest = head.size.At(size);
    if (l.size == 0) l.size = largest;
    l.height = largest * (line_height_ > 0 ? line_height_ : head.font->Main().ascent - head.font->Main().descent);
    return l;
}

template <class F>
RichText::Extent RichText::Break(float width, float size, BreakQuality worst, F line) const {
    constexpr float kRounding = 0.01F;
    Extent all;
    const int n = static_cast<int>(characters_.size());
    // The current line begins at `first`. It should end at `good_end`, or at `within` if a word must be broken.
    int first = 0, good_end = 0, within = 0;
    float x = 0;
    const auto end = [&](int at) {
        const Line l = LineOf(first, at, size);
        all.size = {std::max(all.size.x, l.width), all.size.y + l.height};
        all.shortest = std::min(all.shortest, l.width);
        ++all.lines;
        line(l);
        first = good_end = within = at;
        x = 0;
    };
    for (int i = 0; i < n; ++i) {
        const auto& c = characters_[i];
        if (c.code == '\n') {
            end(i + 1);
            continue;
        }
        if (i == first) x = spans_[c.span].Start(size);
        x = Step(i, x, size);
        if (x > width + kRounding && !c.blank && i > first) {
            if (good_end <= first) {
                all.word_broken = true;
                good_end = within > first ? within : i;
            }
            end(good_end);
            i = first - 1;
        } else {
            if (c.end >= worst) good_end = i + 1;
            const float hyphen = c.code == kSoftHyphen ? c.advance * spans_[c.span].size.At(size) : 0;
            if (c.end != BreakQuality::Never && x + hyphen <= width + kRounding) within = i + 1;
        }
    }
    if (n > 0) end(n);
    return all;
}

RichText::Extent RichText::Measure(float width, float size, BreakQuality worst) const {
    return Break(width, size, worst, [](const Line&) {});
}

float RichText::Fit(Vec2 box, float least, float most, bool wrap) const {
    constexpr float kRounding = 0.01F;
    int low = static_cast<int>(std::ceil(least * 2)), high = static_cast<int>(most * 2);
    while (low < high) {
        const int middle = (low + high + 1) / 2;
        const Extent e = Measure(wrap ? box.x : kEndless, static_cast<float>(middle) * 0.5F);
        if (e.size.x <= box.x + kRounding && e.size.y <= box.y + kRounding && !e.word_broken) low = middle;
        else high = middle - 1;
    }
    return static_cast<float>(low) * 0.5F;
}

// ---- placing

// Returns about the smallest width at which the text needs no more lines than in `all`. With this width, the lines are
// about equally long.
static float EvenWidth(const RichText& text, const RichText::Extent& all, float width, float size,
                       RichText::BreakQuality worst) {
    constexpr int kSteps = 6;
    float low = all.size.x / 2, high = std::min(width, all.size.x + 1);
    for (int i = 0; i < kSteps; ++i) {
        const float middle = (low + high) / 2;
        const auto narrower = text.Measure(middle, size, worst);
        (narrower.lines > all.lines || narrower.word_broken ? low : high) = middle;
    }
    return high;
}
void RichText::Place(const Rect& box, float size, Vec2 align, bool wrap) {
    constexpr int kMaxBalancedLines = 4;  // Longer texts break only where a line is full.
    constexpr float kTooShort = 0.25F;    // Fraction of the width. Shorter lines are avoided.
    glyphs.clear();
    glyphs.reserve(shaped_.size());
    const Vec2 room = box.Size();
    const auto break_at = [&](float width, BreakQuality worst) {
        lines_.clear();
        return Break(width, size, worst, [&](const Line& l) { lines_.push_back(l); });
    };
    Extent all = break_at(wrap ? room.x : kEndless, BreakQuality::Word);
    if (wrap && all.lines > 1 && all.lines <= kMaxBalancedLines && !all.word_broken) {
        // Prefer line breaks after sentences, or else after phrases, if the text needs no more lines then.
        BreakQuality worst = BreakQuality::Sentence;
        for (; worst > BreakQuality::Word; worst = static_cast<BreakQuality>(static_cast<int>(worst) - 1)) {
            const Extent whole = Measure(room.x, size, worst);
            if (whole.lines == all.lines && !whole.word_broken && whole.shortest >= room.x * kTooShort) break;
        }
        if (worst > BreakQuality::Word) all = break_at(room.x, worst);
        // Make the lines about equally long if the text is centred or the last line is too short.
        if (align.x == 0.5F || lines_.back().width < room.x * kTooShort)
            all = break_at(EvenWidth(*this, all, room.x, size, worst), worst);
    }
    float top = box.top - (1 - align.y) * (room.y - all.size.y);
    for (const Line& line : lines_) {
        const Span& head = HeadOf(line);
        const Face& main = head.font->Main();
        const float left = box.left + (room.x - line.width) * (head.align >= 0 ? head.align : align.x);
        PlaceLine(line, left, top, top - line.height / 2 - (main.ascent + main.descent) / 2 * line.size, size);
        top -= line.height;
    }
}

void RichText::PlaceLine(const Line& line, float left, float top, float baseline, float size) {
    static std::vector<int> order;  // Characters from left to right.
    order.clear();
    for (int i = line.first; i < line.end; ++i) order.push_back(i);
    // Reverses the right-to-left parts, from the highest bidi level down.
    if (bidi_) {
        const auto ink = order.begin() + (line.ink_end - line.first);
        for (int level = 8; level > 0; --level)
            for (auto a = order.begin(); a != ink;) {
                auto b = a;
                while (b != ink && characters_[*b].level >= level) ++b;
                std::reverse(a, b);
                a = b == ink ? ink : b + 1;
            }
    }
    const auto number = static_cast<std::int32_t>(&line - lines_.data());
    float x = HeadOf(line).Start(size);
    for (const int i : order) {
        auto& c = characters_[i];
        const Span& s = spans_[c.span];
        const float px = s.size.At(size);
        const bool hyphen = c.code == kSoftHyphen && i + 1 == line.ink_end;
        const float width = hyphen ? c.advance * px : Width(c, px), to = Step(i, x, size) + (hyphen ? width : 0);
        c.line = number;
        c.baseline = baseline + s.lift.At(px);
        if (s.icon) c.baseline += TextIcon::kMiddle * (line.size - px);  // Centres the icon on the letters.
        c.box = {left + to - width, top - line.height, left + to, top};
        if (hyphen || c.code != kSoftHyphen)
            PlaceGlyphs(i, left + to - (width + c.advance * px) / 2, px);  // Centred in the character's width.
        x = to;
    }
}

// Places the glyphs of character `i`, starting at `pen`.
void RichText::PlaceGlyphs(int i, float pen, float px) {
    const auto& c = characters_[i];
    const Span& s = spans_[c.span];
    const int first = c.glyph;
    const int end =
        i + 1 < static_cast<int>(characters_.size()) ? characters_[i + 1].glyph : static_cast<int>(shaped_.size());
    for (int k = first; k < end; ++k) {
        const Shaped& g = shaped_[c.level & 1 ? first + end - 1 - k : k];
        const GlyphCell cell = g.face ? g.face->Get(g.id) : GlyphCell{};
        const Vec2 at{pen + g.dx * px, c.baseline + g.dy * px};
        pen += g.advance * px;
        if (g.face && cell.sheet < 0) continue;
        const Vec2 low = at + (g.face ? cell.corner : s.icon->corner) * px;
        const Vec2 high = low + (g.face ? cell.Size() : s.icon->size) * px;
        const Color up = !g.face ? Color{} : s.gradient ? s.gradient->top : s.color;
        const Color down = g.face && s.gradient ? s.gradient->bottom : up;
        glyphs.push_back({i,
                          px,
                          s.look,
                          s.icon,
                          cell,
                          g.face && g.face->fatten,
                          {low, {high.x, low.y}, high, {low.x, high.y}},
                          {down, down, up, up}});
    }
}

const std::string* RichText::LinkAt(Vec2 point) const {
    for (const auto& c : characters_) {
        const int link = spans_[c.span].link;
        if (link >= 0 && c.box.Has(point)) return &links_[static_cast<std::size_t>(link)];
    }
    return nullptr;
}
Rect RichText::Bounds() const {
    std::optional<Rect> all;
    for (const Line& line : lines_)
        for (int i = line.first; i < line.ink_end; ++i) {
            const Rect& b = characters_[i].box;
            all = all.value_or(b).With(b.Low()).With(b.High());
        }
    return all.value_or(Rect{});
}
