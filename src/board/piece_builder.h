// Builders compose pieces: which components a type gets. The board keeps one builder for each type id.
// A builder keeps nothing about the pieces that it built, so one may serve many types.
#pragma once
#include <memory>
#include <unordered_map>

class BoardController;
class Piece;

class IPieceBuilder {
public:
    virtual ~IPieceBuilder() = default;
    // A whole piece, not on the board yet.
    virtual std::shared_ptr<Piece> Build(int pieceType, BoardController& context) const = 0;
};

using PieceBuilders = std::unordered_map<int, std::shared_ptr<const IPieceBuilder>>;
