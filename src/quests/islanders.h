// The islanders who speak in conversations: their name, the colour of their name plate, and their piece on the board.
#pragma once
#include <string>
#include <string_view>

struct Islander {
    std::string_view Id;     // Used in conversations, picture names and text keys.
    std::string_view Color;  // Such as "#E046F8".
    int PieceId;             // Piece type; -1 if the islander has none.

    std::string Name() const;  // In the player's language.

    static const Islander* ById(std::string_view id);  // Null if the id is unknown.
    // Null if no islander has this piece type. Don't pass -1: it finds an islander without a piece.
    static const Islander* ByPiece(int piece);
};
