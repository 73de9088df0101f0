// Reads and writes JSON text. Text from outside may be damaged, huge or nested too deeply: Parse() then returns an
// error. Members keep their order. All characters are preserved, even U+0000; half of a surrogate pair is read as
// U+FFFD.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <tl/expected.hpp>
#include "engine/base/json_fwd.h"

struct JsonLimits {
    std::size_t bytes = 64 << 20;
    int depth = 100;
};

struct JsonText {
    // Returns an error message if the text is invalid or exceeds the limits.
    static tl::expected<Json, std::string> Parse(std::string_view text, JsonLimits limits = {});
    static std::string Write(const Json& value);          // Without spaces: {"a":1}
    static std::string WriteIndented(const Json& value);  // Indented by two spaces per level.
    // Writes numbers, true, false and null as strings, and adds some spaces: {"a":"1", "b":[ "true", "x" ]}. Used for
    // reports about messages: the service that sent a message expects it back in this form.
    static std::string WriteAsTexts(const Json& value);

    static void Remove(Json& from, std::string_view name);  // Removes all members with this name, at any depth.
};

// Reads JSON from servers that may send other types than expected, such as a number as text. Null is the same as a
// missing member.
struct LooseJson {
    // Returns JSON null if the member is missing, or if `object` isn't an object.
    static const Json& Member(const Json& object, std::string_view name);
    static std::string Text(const Json& value);   // Converts numbers and booleans, too. "" for all others.
    static std::int64_t Long(const Json& value);  // Also reads numbers in strings. 0 if not a number.
    static double Number(const Json& value);
    // False for null, lists, objects, false, "" and "false" in any letter case. True for all others, even 0.
    static bool Truth(const Json& value);
};
