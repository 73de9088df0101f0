// The lists of pieces in the developer tools, and the search for pieces by name.
#pragma once
#include <string>
#include <vector>

struct PieceList {
    std::string Name;
    std::vector<int> Pieces;
};
const std::vector<PieceList>& PieceLists();
std::vector<int> AllPieces();  // Without duplicates, sorted by id.

// Finds pieces by their names in code. `typed` is a mask for IsLike(), such as "a7", "a?" or "a*". If no name matches,
// finds names that begin with `typed`. If there are none, either, finds pieces whose name for players contains `typed`,
// such as "dragon".
std::vector<int> FindPieces(const std::string& typed);
