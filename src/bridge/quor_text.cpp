#include "bridge/quor_text.h"
#include <climits>
#include <cmath>
#include <limits>
#include "engine/system/culture.h"
#include "engine/system/plain_text.h"

namespace QUORSDK {
namespace {
constexpr std::string_view kTexts = "<ListQuorString>", kMap = "<DictQuorString>";
}

std::vector<Text> QuorText::SafeSplit(std::string_view text, std::string_view tag) {
    std::vector<Text> parts;
    for (std::size_t from = 0, to = 0; to != text.npos; from = to + tag.size()) {
        to = text.find(tag, from);
        const auto part = text.substr(from, to - from);
        parts.push_back(part == "NULL" ? Text() : Text(part));
    }
    return parts;
}
std::string QuorText::Joined(const std::vector<Text>& parts, std::string_view tag) {
    std::string all;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (i > 0) all += tag;
        all += parts[i].value_or("NULL");
    }
    return all;
}

void QuorText::Parse(const Text& text, float& value) {
    const auto number = text ? Culture::ReadNumber(*text) : 0;
    if (!number) throw std::runtime_error("not a number: " + *text);
    value = *number;
}
void QuorText::Parse(const Text& text, FloatOrError& value) {
    if (text == "") value.value = -std::numeric_limits<float>::infinity();
    else Parse(text, value.value);
}
int QuorText::ParseInt(const Text& text) {
    const auto number = ReadDouble(text.value_or(""));  // The service writes some numbers as "1.0".
    if (!number || !(std::abs(*number) < INT_MAX)) throw std::runtime_error("not a number: " + text.value_or("none"));
    return static_cast<int>(*number);
}
void QuorText::Parse(const Text& text, Texts& value) {
    if (!text) return;
    for (const auto& one : SafeSplit(*text, kTexts))
        if (one && !one->empty()) value.push_back(*one);
}
void QuorText::Parse(const Text& text, TextMap& value) {
    if (!text) return;
    const auto parts = SafeSplit(*text, kMap);
    for (std::size_t i = 0; i + 1 < parts.size(); i += 2) {
        if (!parts[i]) throw std::runtime_error("an entry of a map has no key");
        value[*parts[i]] = parts[i + 1];
    }
}

Text QuorText::ToText(float value) { return Culture::Number(value); }
Text QuorText::ToText(const Texts& value) { return Joined({value.begin(), value.end()}, kTexts); }
Text QuorText::ToText(const TextMap& value) {
    std::vector<Text> parts;
    for (const auto& [key, one] : value) parts.insert(parts.end(), {key, one});
    return Joined(parts, kMap);
}
}  // namespace QUORSDK
