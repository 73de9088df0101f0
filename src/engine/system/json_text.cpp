#include "engine/system/json_text.h"
#include <charconv>
#include <cmath>
#include "engine/base/json.h"
#include "engine/system/plain_text.h"

namespace {
bool TooDeep(std::string_view text, int most) {
    int depth = 0;
    bool quoted = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (quoted) {
            if (c == '\\') ++i;
            else if (c == '"') quoted = false;
        } else if (c == '"') quoted = true;
        else if (c == '[' || c == '{') {
            if (++depth > most) return true;
        } else if (c == ']' || c == '}') --depth;
    }
    return false;
}

// Value of an escape sequence such as "\ud83d" at the position `at`. -1 if there is none.
int EscapedUnit(std::string_view text, std::size_t at) {
    unsigned unit = 0;
    if (at + 6 > text.size() || text.substr(at, 2) != "\\u") return -1;
    const auto [end, error] = std::from_chars(text.data() + at + 2, text.data() + at + 6, unit, 16);
    return error == std::errc{} && end == text.data() + at + 6 ? static_cast<int>(unit) : -1;
}

// Replaces halves of surrogate pairs by U+FFFD. A text that was cut in the middle of an emoji contains such a half, and
// the parser would reject the whole document.
std::string WithoutHalfPairs(std::string text) {
    const auto is = [](int unit, int from) { return unit >= from && unit < from + 0x400; };
    for (std::size_t at = 0; (at = text.find('\\', at)) != text.npos; at += 2) {
        const int unit = EscapedUnit(text, at);
        if (is(unit, 0xD800) && is(EscapedUnit(text, at + 6), 0xDC00)) at += 6;
        else if (is(unit, 0xD800) || is(unit, 0xDC00)) text.replace(at + 2, 4, "FFFD");
    }
    return text;
}

std::string Dump(const Json& value, int indent) {
    return value.dump(indent, ' ', false, Json::error_handler_t::replace);
}
}  // namespace

tl::expected<Json, std::string> JsonText::Parse(std::string_view text, JsonLimits limits) {
    if (text.size() > limits.bytes) return tl::make_unexpected("too large: " + std::to_string(text.size()) + " bytes");
    if (TooDeep(text, limits.depth)) return tl::make_unexpected("nested too deep");
    try {
        if (text.find("\\ud") != text.npos || text.find("\\uD") != text.npos)
            return Json::parse(WithoutHalfPairs(std::string(text)));
        return Json::parse(text);
    } catch (const std::exception& e) {
        const std::string_view what = e.what();
        const auto name_end = what.find("] ");  // Messages begin with an error code in brackets, which is left out.
        return tl::make_unexpected(std::string(name_end == what.npos ? what : what.substr(name_end + 2)));
    }
}

std::string JsonText::Write(const Json& value) { return Dump(value, -1); }
std::string JsonText::WriteIndented(const Json& value) { return Dump(value, 2); }

std::string JsonText::WriteAsTexts(const Json& value) {
    if (value.is_primitive()) return Write(value.is_string() ? value : Json(Write(value)));
    std::string all;
    for (const auto& [name, member] : value.items())
        all += (all.empty() ? "" : ", ") + (value.is_object() ? Write(name) + ':' : "") + WriteAsTexts(member);
    return value.is_object() ? '{' + all + '}' : "[ " + all + " ]";
}

void JsonText::Remove(Json& from, std::string_view name) {
    if (from.is_object()) from.erase(std::string(name));
    if (from.is_structured())
        for (Json& inner : from) Remove(inner, name);
}

const Json& LooseJson::Member(const Json& object, std::string_view name) {
    static const Json none;
    if (!object.is_object()) return none;
    const auto at = object.find(name);
    return at == object.end() ? none : *at;
}

std::string LooseJson::Text(const Json& value) {
    if (value.is_string()) return value.get<std::string>();
    return value.is_primitive() && !value.is_null() ? value.dump() : "";
}

std::int64_t LooseJson::Long(const Json& value) {
    const std::string text = Text(value);
    if (const auto whole = ReadLong(text)) return *whole;
    const double number = std::trunc(Number(value));
    return std::abs(number) < 9.2e18 ? static_cast<std::int64_t>(number) : 0;
}

double LooseJson::Number(const Json& value) {
    const auto number = ReadDouble(Text(value));
    return number && std::isfinite(*number) ? *number : 0;
}

bool LooseJson::Truth(const Json& value) {
    const std::string text = Text(value);
    return !text.empty() && !EqualIgnoringCase(text, "false");
}
