#include "engine/base/plain_text.h"
#include <charconv>
#include <cmath>

namespace {
constexpr std::string_view kBlanks = " \t\n\v\f\r";

template <class Number>
std::optional<Number> Parse(std::string_view text) {
    text = Trimmed(text);
    if (text.starts_with('+') && text.size() > 1 && text[1] != '-') text.remove_prefix(1);
    Number value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return {};
    return value;
}
}  // namespace

std::vector<std::string_view> Split(std::string_view text, char separator, EmptyParts empty) {
    std::vector<std::string_view> parts;
    for (std::size_t from = 0; from <= text.size();) {
        const std::size_t end = std::min(text.find(separator, from), text.size());
        if (end > from || empty == EmptyParts::Keep) parts.push_back(text.substr(from, end - from));
        from = end + 1;
    }
    return parts;
}

std::string_view Trimmed(std::string_view text) {
    const std::size_t first = text.find_first_not_of(kBlanks);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

std::optional<std::int64_t> ParseLong(std::string_view text) { return Parse<std::int64_t>(text); }
std::optional<std::int32_t> ParseInt(std::string_view text) { return Parse<std::int32_t>(text); }
std::optional<double> ParseNumber(std::string_view text) { return Parse<double>(text); }

std::string FloatText(float value) {
    char room[32];
    const auto end = std::to_chars(room, room + sizeof room, value, std::chars_format::general, 7).ptr;
    std::string text(room, end);
    if (const auto e = text.find('e'); e != text.npos) text[e] = 'E';
    return text;
}
