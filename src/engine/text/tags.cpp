// Reads a text with tags into characters and spans.
#include "engine/base/from_chars.h"
#include "engine/base/utf8.h"
#include "engine/system/plain_text.h"
#include "engine/text/rich_text.h"

namespace {
std::string_view Unquoted(std::string_view s) {  // Removes surrounding spaces, then quotes.
    s = Trimmed(s);
    const bool quoted = s.size() > 1 && (s.front() == '"' || s.front() == '\'') && s.back() == s.front();
    return quoted ? s.substr(1, s.size() - 2) : s;
}

// The value of `key` in a tag. `inside`: the tag without < and >, for example `font="My font" material=Title`.
std::string_view Value(std::string_view inside, std::string_view key) {
    for (auto at = inside.find(key); at != inside.npos; at = inside.find(key, at + 1)) {
        auto rest = inside.substr(at + key.size());
        if ((at > 0 && inside[at - 1] != ' ') || !rest.starts_with('=')) continue;
        rest.remove_prefix(1);
        const char quote = rest.empty() ? ' ' : rest[0];
        const auto end = quote == '"' || quote == '\'' ? rest.find(quote, 1) : rest.find(' ');
        return Unquoted(rest.substr(0, end == rest.npos ? end : end + 1));
    }
    return {};
}
}  // namespace

std::optional<RichText::Length> RichText::Length::From(std::string_view text) {
    float n = 0;
    if (text.starts_with('+')) text.remove_prefix(1);
    const auto [end, error] = FromChars(text.data(), text.data() + text.size(), n);
    if (error != std::errc() || !(std::abs(n) < 10'000)) return {};  // Excludes huge numbers, inf and nan.
    const auto unit = text.substr(static_cast<std::size_t>(end - text.data()));
    if (unit.starts_with("em")) return Length{n, 0};
    if (unit.starts_with("%")) return Length{n / 100, 0};
    return Length{0, n};
}

// Applies the tags of a text. A tag changes some fields of `now_`; its closing tag restores their earlier values.
class RichText::Tags {
public:
    Tags(RichText& text, const Span& first, std::string_view icons) : now_(first), text_(text), icons_(icons) {}

    bool Take(std::string_view inside);  // Returns false if the tag is unknown.
    void Put(char32_t c);

private:
    struct Kind {
        std::string_view name;
        void (*set)(Tags&, Span&, std::string_view value, std::string_view inside);
        void (*restore)(const Span& from, Span& to);  // Null for tags without a closing tag.
    };
    struct Open {
        const Kind* kind;
        Span before;
    };

    template <auto... M>
    static void Restore(const Span& from, Span& to) {
        ((to.*M = from.*M), ...);
    }
    template <auto M>
    static void SetLength(Tags&, Span& s, std::string_view v, std::string_view) {
        if (const auto length = Length::From(v)) s.*M = *length;
    }
    static void SetColor(Tags&, Span& s, std::string_view v, std::string_view) {
        if (const auto color = Color::From(v)) s.color = *color;
    }
    static void SetLook(Tags&, Span& s, std::string_view v, std::string_view) {
        const auto look = Texts().looks.find(v);
        if (look != Texts().looks.end()) s.look = &look->second;
    }
    static void SetFont(Tags& t, Span& s, std::string_view, std::string_view inside) {
        const auto font = Texts().fonts.find(Value(inside, "font"));
        if (font != Texts().fonts.end()) s.font = &font->second;
        SetLook(t, s, Value(inside, "material"), inside);
    }
    static void SetGradient(Tags&, Span& s, std::string_view v, std::string_view) {
        const auto gradient = Texts().gradients.find(v);
        s.gradient = gradient == Texts().gradients.end() ? nullptr : &gradient->second;
    }
    static void SetAlign(Tags&, Span& s, std::string_view v, std::string_view) {
        s.align = v == "right" ? 1 : v == "center" ? 0.5F : 0;
    }
    static void SetLink(Tags& t, Span& s, std::string_view v, std::string_view) {
        s.link = static_cast<int>(t.text_.links_.size());
        t.text_.links_.emplace_back(v);
    }
    static void AddSpace(Tags&, Span& s, std::string_view v, std::string_view) {
        if (const auto length = Length::From(v)) s.gap = {s.gap.em + length->em, s.gap.px + length->px};
    }
    static void SetPlace(Tags&, Span& s, std::string_view v, std::string_view) {
        if (const auto length = Length::From(v)) {
            s.gap = *length;
            s.from_start = true;
        }
    }
    static void SetIndent(Tags& t, Span& s, std::string_view v, std::string_view inside) {
        SetLength<&Span::indent>(t, s, v, inside);
        SetPlace(t, s, v, inside);
    }
    static void PutIcon(Tags& t, Span& s, std::string_view v, std::string_view inside) {
        const auto name = Value(inside, "name");
        auto icon = Texts().IconOf(t.icons_, name.empty() ? v : name);
        if (!icon) return;
        s.icon = t.text_.icons_.emplace_back(std::make_shared<const TextIcon>(*std::move(icon))).get();
        t.Put(0xFFFC);
        s.icon = nullptr;
    }
    static const Kind kKinds[13];

    Span now_;
    bool needs_new_span_ = true;
    RichText& text_;
    std::string_view icons_;
    std::vector<Open> open_;
};

const RichText::Tags::Kind RichText::Tags::kKinds[13] = {
    {"size", SetLength<&Span::size>, Restore<&Span::size>},
    {"color", SetColor, Restore<&Span::color>},
    {"mspace", SetLength<&Span::fixed>, Restore<&Span::fixed>},
    {"voffset", SetLength<&Span::lift>, Restore<&Span::lift>},
    {"indent", SetIndent, Restore<&Span::indent>},
    {"material", SetLook, Restore<&Span::look>},
    {"font", SetFont, Restore<&Span::font, &Span::look>},
    {"gradient", SetGradient, Restore<&Span::gradient>},
    {"align", SetAlign, Restore<&Span::align>},
    {"link", SetLink, Restore<&Span::link>},
    {"space", AddSpace, nullptr},
    {"pos", SetPlace, nullptr},
    {"sprite", PutIcon, nullptr},
};

bool RichText::Tags::Take(std::string_view inside) {
    const bool closing = inside.starts_with('/');
    if (closing) inside.remove_prefix(1);
    const auto name = inside.substr(0, inside.find_first_of("= "));
    const auto kind = std::find_if(std::begin(kKinds), std::end(kKinds), [&](auto& k) { return k.name == name; });
    if (kind == std::end(kKinds)) return false;
    needs_new_span_ = true;
    if (!closing) {
        if (kind->restore) open_.push_back({kind, now_});
        const auto is = inside.find('=');
        kind->set(*this, now_, is == inside.npos ? std::string_view() : Unquoted(inside.substr(is + 1)), inside);
        return true;
    }
    const auto last = std::find_if(open_.rbegin(), open_.rend(), [&](auto& o) { return o.kind == kind; });
    if (last != open_.rend()) {
        kind->restore(last->before, now_);
        open_.erase(std::next(last).base());
    }
    return true;
}
void RichText::Tags::Put(char32_t c) {
    if (needs_new_span_ || now_.icon) {
        text_.spans_.push_back(now_);
        now_.gap = {};
        now_.from_start = false;
        needs_new_span_ = now_.icon != nullptr;
    }
    text_.characters_.push_back({c, static_cast<std::int32_t>(text_.spans_.size()) - 1});
}

void RichText::Set(std::string_view s, const TextStyle& style, bool read_tags) {
    characters_.clear();
    spans_.clear();
    shaped_.clear();
    links_.clear();
    icons_.clear();
    lines_.clear();
    glyphs.clear();
    line_height_ = style.line;
    Span first;
    first.font = Texts().FontOf(style.font);
    first.look = &Texts().LookOf(style.look);
    first.color = style.color;
    // If there are no fonts at all, the text stays empty. TextBook::Load() has logged an error.
    if (!first.font) return;
    Tags tags(*this, first, style.icons);
    characters_.reserve(s.size());
    for (std::size_t i = 0; i < s.size();) {
        if (read_tags && s[i] == '<') {
            const auto end = s.find_first_of("<>\n", i + 1);
            if (end != s.npos && s[end] == '>' && tags.Take(s.substr(i + 1, end - i - 1))) {
                i = end + 1;
                continue;
            }
        }
        if (const char32_t c = NextCharacter(s, i); c != '\r') tags.Put(c);
    }
    Shape();
}
