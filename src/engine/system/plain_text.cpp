#include "engine/system/plain_text.h"
#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include "engine/base/from_chars.h"
#include "engine/base/utf8.h"

namespace {
constexpr std::string_view kBlanks = " \t\n\v\f\r";

template <class N>
std::optional<N> ReadNumber(std::string_view text) {
    text = Trimmed(text);
    if (text.starts_with('+')) {
        text.remove_prefix(1);
        if (text.starts_with('-')) return {};
    }
    N n{};
    const auto [end, error] = FromChars(text.data(), text.data() + text.size(), n);
    if (error != std::errc{} || end != text.data() + text.size()) return {};
    return n;
}
}  // namespace

std::string FloatText(float value) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    if (value == 0) return "0";
    std::array<char, 32> text;
    const auto end = std::to_chars(text.data(), text.data() + text.size(), value, std::chars_format::general, 7).ptr;
    std::replace(text.data(), end, 'e', 'E');
    return {text.data(), end};
}

std::optional<std::int32_t> ReadInt(std::string_view text) { return ReadNumber<std::int32_t>(text); }
std::optional<std::int64_t> ReadLong(std::string_view text) { return ReadNumber<std::int64_t>(text); }
std::optional<float> ReadFloat(std::string_view text) { return ReadNumber<float>(text); }
std::optional<double> ReadDouble(std::string_view text) { return ReadNumber<double>(text); }

std::string_view Trimmed(std::string_view text) {
    const auto first = text.find_first_not_of(kBlanks);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    const auto small = [](char c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; };
    return std::ranges::equal(a, b, {}, small, small);
}

std::vector<std::string_view> Split(std::string_view text, char at, Empty empty) {
    std::vector<std::string_view> parts;
    for (std::size_t from = 0; from <= text.size();) {
        const std::size_t end = std::min(text.find(at, from), text.size());
        if (end > from || empty == Empty::Keep) parts.push_back(text.substr(from, end - from));
        from = end + 1;
    }
    return parts;
}

std::u16string ToUtf16(std::string_view utf8) {
    std::u16string units;
    units.reserve(utf8.size());
    for (std::size_t at = 0; at < utf8.size();) {
        const char32_t c = NextCharacter(utf8, at);
        if (c < 0x10000) units += static_cast<char16_t>(c);
        else {
            units += static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10));
            units += static_cast<char16_t>(0xDC00 + (c & 0x3FF));
        }
    }
    return units;
}

std::string ToUtf8(std::u16string_view units) {
    std::string utf8;
    utf8.reserve(units.size());
    for (std::size_t i = 0; i < units.size(); ++i) {
        char32_t c = units[i];
        if (c >= 0xD800 && c < 0xE000) {
            const bool pair = c < 0xDC00 && i + 1 < units.size() && units[i + 1] >= 0xDC00 && units[i + 1] < 0xE000;
            c = pair ? 0x10000 + ((c - 0xD800) << 10) + (units[++i] - 0xDC00) : 0xFFFD;
        }
        AppendCharacter(utf8, c);
    }
    return utf8;
}
