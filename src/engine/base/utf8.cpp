#include "engine/base/utf8.h"

char32_t NextCharacter(std::string_view text, std::size_t& at) {
    constexpr char32_t kBroken = 0xFFFD;
    const auto lead = static_cast<unsigned char>(text[at++]);
    if (lead < 0x80) return lead;
    int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : lead >= 0xC2 ? 1 : 0;
    if (more == 0 || lead > 0xF4) return kBroken;
    const char32_t least = more == 3 ? 0x10000 : more == 2 ? 0x800 : 0x80;
    char32_t c = lead & (0x3F >> more);
    for (; more > 0 && at < text.size() && (text[at] & 0xC0) == 0x80; --more) c = c << 6 | (text[at++] & 0x3F);
    const bool valid = more == 0 && c >= least && c <= 0x10FFFF && (c < 0xD800 || c > 0xDFFF);
    return valid ? c : kBroken;
}

void AppendCharacter(std::string& text, char32_t c) {
    const auto add = [&](char32_t bits) { text += static_cast<char>(bits); };
    if (c < 0x80) return add(c);
    if (c < 0x800) add(0xC0 | c >> 6);
    else if (c < 0x10000) add(0xE0 | c >> 12);
    else add(0xF0 | c >> 18);
    if (c >= 0x10000) add(0x80 | (c >> 12 & 0x3F));
    if (c >= 0x800) add(0x80 | (c >> 6 & 0x3F));
    add(0x80 | (c & 0x3F));
}

std::string Utf8(std::u32string_view characters) {
    std::string text;
    text.reserve(characters.size());
    for (const char32_t c : characters) AppendCharacter(text, c);
    return text;
}

std::u32string Characters(std::string_view text) {
    std::u32string characters;
    characters.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) characters += NextCharacter(text, at);
    return characters;
}
