#include "engine/system/json_text.h"
#include <algorithm>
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

std::string Dump(const Json& value, int indent) {
    return value.dump(indent, ' ', false, Json::error_handler_t::replace);
}
}  // namespace

tl::expected<Json, std::string> JsonText::Parse(std::string_view text, JsonLimits limits) {
    if (text.size() > limits.bytes) return tl::make_unexpected("too large: " + std::to_string(text.size()) + " bytes");
    if (TooDeep(text, limits.depth)) return tl::make_unexpected("nested too deep");
    try {
        return Json::parse(text);
    } catch (const std::exception& e) {
        const std::string_view what = e.what();
        const auto name_end = what.find("] ");  // the library's own name for the error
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

const Json& Loose::Member(const Json& object, std::string_view name) {
    static const Json none;
    if (!object.is_object()) return none;
    const auto at = object.find(name);
    return at == object.end() ? none : *at;
}

std::string Loose::Text(const Json& value) {
    if (value.is_string()) return value.get<std::string>();
    return value.is_primitive() && !value.is_null() ? value.dump() : "";
}

std::int64_t Loose::Long(const Json& value) {
    const std::string text = Text(value);
    if (const auto whole = ReadLong(text)) return *whole;
    const double number = std::trunc(Number(value));
    return std::abs(number) < 9.2e18 ? static_cast<std::int64_t>(number) : 0;
}

double Loose::Number(const Json& value) {
    const auto number = ReadDouble(Text(value));
    return number && std::isfinite(*number) ? *number : 0;
}

bool Loose::Truth(const Json& value) {
    std::string text = Text(value);
    std::transform(text.begin(), text.end(), text.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; });
    return !text.empty() && text != "false";
}
