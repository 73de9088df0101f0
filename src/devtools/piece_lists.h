// All pieces, as makers look for them: by families, and by what they type.
#pragma once
#include <string>
#include <vector>

struct PieceList {
    std::string Name;
    std::vector<int> Pieces;
};
const std::vector<PieceList>& PieceLists();
std::vector<int> AllPieces();  // of all lists, each once

// By their short names: "a7" is that one only, "a?" and "a*" are more. What is none finds those that begin so, or else
// those whose name for players has it: "dragon".
std::vector<int> FindPieces(const std::string& typed);
