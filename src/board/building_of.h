// A building site and what is built there are two types of piece, side by side.
#pragma once

namespace PieceType {
constexpr int BuildingOf(int site) { return site + 1; }
}  // namespace PieceType
