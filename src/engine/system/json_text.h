// JSON as text. What comes from outside may be broken, cut, huge or nested without end: it fails as a value.
// Members keep their order; any character of a text survives, U+0000 and noncharacters too. Half of a pair of
// surrogates is none and reads as U+FFFD.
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
    // The error says what was wrong and where.
    static tl::expected<Json, std::string> Parse(std::string_view text, JsonLimits limits = {});
    static std::string Write(const Json& value);          // no blanks: {"a":1}
    static std::string WriteIndented(const Json& value);  // for people; two blanks a level
    // Every number, true, false and null as a text, with blanks between: {"a":"1", "b":[ "true", "x" ]}
    static std::string WriteAsTexts(const Json& value);

    static void Remove(Json& from, std::string_view name);  // all members of that name, however deep
};

// Reading what a server may have written loosely. Json null stands for a missing member as well.
struct Loose {
    static const Json& Member(const Json& object, std::string_view name);  // null when there is none, or no object
    static std::string Text(const Json& value);   // a number or literal as written; "" for the rest
    static std::int64_t Long(const Json& value);  // 0 for what is no number, also as text
    static double Number(const Json& value);
    static bool Truth(const Json& value);  // false: missing, null, false, "", and "false" in any letter case
};
