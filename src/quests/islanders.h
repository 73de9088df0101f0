// Who talks on the island: what they are called, the colour of their name plate, and the piece that they are on the
// board.
#pragma once
#include <string>
#include <string_view>

struct Islander {
    std::string_view Id;     // in talks, pictures and texts
    std::string_view Color;  // "#E046F8"
    int PieceId;             // -1: not on the board

    std::string Name() const;  // in the player's language

    static const Islander* ById(std::string_view id);  // none for a stranger
    static const Islander* ByPiece(int piece);
};
