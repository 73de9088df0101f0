// How the social service on the device writes its records, lists and maps: as one text, with a tag after each part. It
// escapes nothing, and "NULL" is what isn't there.
//
//     struct QuorScore {
//         static constexpr std::string_view kName = "QuorScore";
//         float score = 0;
//         Text userDisplayName;
//         auto Parts() { return std::tie(score, userDisplayName); }
//     };
//     const auto score = QuorText::Read<QuorScore>("12<QuorScore>Otto<QuorScore>");
//
// A text that isn't so throws std::runtime_error.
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

struct FloatOrError {  // none is told apart from 0
    float value = 0;
};

template <class T>
concept Record = requires(T record) {
    record.Parts();
};

class QuorText {
public:
    template <class T>
    static T Read(const Text& text) {
        T value{};
        Take(text, value);
        return value;
    }
    template <class T>
    static std::string Write(const T& value) {
        return Given(value).value_or("NULL");
    }
    static std::vector<Text> SafeSplit(std::string_view text, std::string_view tag);

private:
    static void Take(const Text& text, bool& value) { value = text == "True" || text == "true"; }
    static void Take(const Text& text, Text& value) { value = text; }
    static void Take(const Text& text, float& value);
    static void Take(const Text& text, FloatOrError& value);
    template <class T>
    requires std::is_enum_v<T>
    static void Take(const Text& text, T& value) { value = static_cast<T>(TakeInt(text)); }
    static int TakeInt(const Text& text);
    static void Take(const Text& text, Texts& value);
    static void Take(const Text& text, TextMap& value);
    template <Record T>
    static void Take(const Text& text, T& value) {
        if (!text) throw std::runtime_error("There is no " + std::string(T::kName));
        const auto parts = SafeSplit(*text, Tag("", T::kName));
        if (parts.size() < std::tuple_size_v<decltype(value.Parts())>)
            throw std::runtime_error("Too short for a " + std::string(T::kName));
        std::size_t at = 0;
        std::apply([&](auto&... part) { (Take(parts[at++], part), ...); }, value.Parts());
        if constexpr (requires { value.Last(); }) value.Last() = parts.back();  // whatever else is there
    }
    template <Record T>
    static void Take(const Text& text, std::optional<T>& value) {
        if (text && text != "NULL" && text != "") Take(text, value.emplace());
    }
    template <Record T>
    static void Take(const Text& text, std::vector<T>& value) {
        if (!text || text == "NULL") return;
        for (const auto& one : SafeSplit(*text, Tag("List", T::kName)))
            if (one && !one->empty()) Take(one, value.emplace_back());
    }

    static Text Given(bool value) { return value ? "True" : "False"; }
    static Text Given(const Text& value) { return value; }
    static Text Given(float value);
    static Text Given(const FloatOrError& value) { return Given(value.value); }
    static Text Given(const Texts& value);
    static Text Given(const TextMap& value);
    template <Record T>
    static Text Given(T value) {
        const auto write = [](const auto&... part) { return (... + (Write(part) + Tag("", T::kName))); };
        if constexpr (requires { value.Sent(); }) return std::apply(write, value.Sent());
        else return std::apply(write, value.Parts());
    }
    template <Record T>
    static Text Given(const std::optional<T>& value) {
        if (!value) throw std::runtime_error("There is no " + std::string(T::kName));
        return Given(*value);
    }
    template <Record T>
    static Text Given(const std::vector<T>& value) {
        std::vector<Text> all;
        for (const auto& one : value) all.push_back(Given(one));
        return Joined(all, Tag("List", T::kName));
    }
    static std::string Joined(const std::vector<Text>& parts, std::string_view tag);
    static std::string Tag(std::string_view kind, std::string_view name) {
        return "<" + std::string(kind) + std::string(name) + ">";
    }
};
}  // namespace QUORSDK
