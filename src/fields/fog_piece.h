// Creates the pieces that cover the ground: fog and silver mist.
#pragma once
#include "pieces/piece_builders.h"

// Board event: the player has tapped a fog, and only lamplight is missing. `Amount`: how much.
struct LamplightMissing {
    int Amount;
};

class FogPieceBuilder : public GenericPieceBuilder {
public:
    std::shared_ptr<Piece> Build(int pieceType, BoardController& board) const override;

protected:
    void AddMatchableComponent(Piece&) const override {}
};

void AddFogs(PieceBuilders& builders);
