// The text format of the social service on the device: a record, list or map is one text. In a record, a tag follows
// each part; in lists and maps, tags separate the parts. Nothing is escaped. A missing value is written as "NULL".
//
//     struct QuorScore {
//         static constexpr std::string_view kName = "QuorScore";
//         float score = 0;
//         Text userDisplayName;
//         auto Parts() { return std::tie(score, userDisplayName); }
//     };
//     const auto score = QuorText::Read<QuorScore>("12<QuorScore>Otto<QuorScore>");
//
// Read() throws std::runtime_error if the text is invalid.
#pragma once
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>
#include "engine/base/ordered_map.h"

namespace QUORSDK {
using Text = std::optional<std::string>;
using Texts = std::vector<std::string>;
using TextMap = OrderedMap<std::string, Text>;

struct FloatOrError {  // An empty text is read as -infinity, not as an error.
    float value = 0;
};

template <class T>
concept Record = requires(T record) { record.Parts(); };

class QuorText {
public:
    template <class T>
    static T Read(const Text& text) {
        T value{};
        Parse(text, value);
        return value;
    }
    template <class T>
    static std::string Write(const T& value) {
        return ToText(value).value_or("NULL");
    }
    static std::vector<Text> SafeSplit(std::string_view text, std::string_view tag);

private:
    static void Parse(const Text& text, bool& value) { value = text == "True" || text == "true"; }
    static void Parse(const Text& text, Text& value) { value = text; }
    static void Parse(const Text& text, float& value);
    static void Parse(const Text& text, FloatOrError& value);
    template <class T>
        requires std::is_enum_v<T>
    static void Parse(const Text& text, T& value) {
        value = static_cast<T>(ParseInt(text));
    }
    static int ParseInt(const Text& text);
    static void Parse(const Text& text, Texts& value);
    static void Parse(const Text& text, TextMap& value);
    template <Record T>
    static void Parse(const Text& text, T& value) {
        if (!text) throw std::runtime_error(std::string(T::kName) + " is missing");
        const auto parts = SafeSplit(*text, Tag("", T::kName));
        if (parts.size() < std::tuple_size_v<decltype(value.Parts())>)
            throw std::runtime_error(std::string(T::kName) + " has too few parts");
        std::size_t at = 0;
        std::apply([&](auto&... part) { (Parse(parts[at++], part), ...); }, value.Parts());
        if constexpr (requires { value.Last(); }) value.Last() = parts.back();  // The text after the last tag.
    }
    template <Record T>
    static void Parse(const Text& text, std::optional<T>& value) {
        if (text && text != "NULL" && text != "") Parse(text, value.emplace());
    }
    template <Record T>
    static void Parse(const Text& text, std::vector<T>& value) {
        if (!text || text == "NULL") return;
        for (const auto& one : SafeSplit(*text, Tag("List", T::kName)))
            if (one && !one->empty()) Parse(one, value.emplace_back());
    }

    static Text ToText(bool value) { return value ? "True" : "False"; }
    static Text ToText(const Text& value) { return value; }
    static Text ToText(float value);
    static Text ToText(const FloatOrError& value) { return ToText(value.value); }
    static Text ToText(const Texts& value);
    static Text ToText(const TextMap& value);
    template <Record T>
    static Text ToText(T value) {
        const auto write = [](const auto&... part) { return (... + (Write(part) + Tag("", T::kName))); };
        if constexpr (requires { value.Sent(); }) return std::apply(write, value.Sent());
        else return std::apply(write, value.Parts());
    }
    template <Record T>
    static Text ToText(const std::optional<T>& value) {
        if (!value) throw std::runtime_error(std::string(T::kName) + " is missing");
        return ToText(*value);
    }
    template <Record T>
    static Text ToText(const std::vector<T>& value) {
        std::vector<Text> all;
        for (const auto& one : value) all.push_back(ToText(one));
        return Joined(all, Tag("List", T::kName));
    }
    static std::string Joined(const std::vector<Text>& parts, std::string_view tag);
    static std::string Tag(std::string_view kind, std::string_view name) {
        return "<" + std::string(kind) + std::string(name) + ">";
    }
};
}  // namespace QUORSDK
