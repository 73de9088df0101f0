// A building site and what is built there are two types of piece, side by side.
#pragma once
#include "board/piece_type.h"

namespace PieceType {
constexpr int BuildingOf(int site) { return site + 1; }

// Reports call both by one name.
inline std::string ReportedAs(int type) {
    std::string name = Parse(type);
    if (const auto at = name.find("Fake"); at != name.npos) name.erase(at, 4);
    return name;
}
}  // namespace PieceType
