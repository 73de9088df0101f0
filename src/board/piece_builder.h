// Builders create pieces and decide which components each type gets. The board has one builder for each type. Builders
// have no state, so several types can share one.
#pragma once
#include <memory>
#include <unordered_map>

class BoardController;
class Piece;

class IPieceBuilder {
public:
    virtual ~IPieceBuilder() = default;
    // Returns a piece with all its components, not on the board yet.
    virtual std::shared_ptr<Piece> Build(int pieceType, BoardController& context) const = 0;
};

using PieceBuilders = std::unordered_map<int, std::shared_ptr<const IPieceBuilder>>;
