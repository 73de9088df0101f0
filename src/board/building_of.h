// A building site and its building are two piece types. The id of the building follows that of the site.
#pragma once
#include "board/piece_type.h"

namespace PieceType {
constexpr int BuildingOf(int site) { return site + 1; }

// The name for analytics: the same for a building and its site.
inline std::string ReportedAs(int type) {
    std::string name = Parse(type);
    if (const auto at = name.find("Fake"); at != name.npos) name.erase(at, 4);
    return name;
}
}  // namespace PieceType
