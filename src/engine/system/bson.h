// BSON: the binary form of JSON in which saves are stored. The top level is always an object.
#pragma once
#include <set>
#include <string>
#include <string_view>
#include <tl/expected.hpp>
#include "engine/base/json_fwd.h"
#include "engine/system/json_text.h"

struct Bson {
    // Whole numbers take 32 bits if they fit, otherwise 64. `longs`: names of members whose numbers always take 64
    // bits. If such a member is a list, this holds for the numbers in the list.
    using Names = std::set<std::string, std::less<>>;
    static std::string Write(const Json& document, const Names& longs = {});

    // Returns an error message with the position if the data is damaged, nested too deeply or contains a type that
    // saves never use.
    static tl::expected<Json, std::string> Read(std::string_view bytes, JsonLimits limits = {});
};
