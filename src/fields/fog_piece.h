// What lies over the ground of an island, as pieces of the board.
#pragma once
#include "pieces/piece_builders.h"

struct LamplightMissing {  // an event of the board: a fog that only waits for so much was tapped
    int Amount;
};

class FogPieceBuilder : public GenericPieceBuilder {
public:
    std::shared_ptr<Piece> Build(int pieceType, BoardController& board) const override;

protected:
    void AddMatchableComponent(Piece&) const override {}
};

void AddFogs(PieceBuilders& builders);  // and silver mist
