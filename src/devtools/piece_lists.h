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

// Finds pieces by name. `typed` can be one of these, tried in this order:
// - a mask for names in code, such as "a7", "a?" or "a*", see IsLike()
// - the beginning of a name in code
// - any part of a name that players see, such as "dragon"
std::vector<int> FindPieces(const std::string& typed);
