// BSON, the binary form of JSON in which saves are kept. A document is an object.
#pragma once
#include <set>
#include <string>
#include <string_view>
#include <tl/expected.hpp>
#include "engine/base/json_fwd.h"
#include "engine/system/json_text.h"

struct Bson {
    // A whole number takes 32 bits when it fits, 64 otherwise. Members which their records declare as 64 bits wide are
    // named in `longs` and always take 64, in lists too.
    using Names = std::set<std::string, std::less<>>;
    static std::string Write(const Json& document, const Names& longs = {});

    // What is cut, changed, nested too deep or of a kind that saves never hold fails as a value, and says where.
    static tl::expected<Json, std::string> Read(std::string_view bytes, JsonLimits limits = {});
};
