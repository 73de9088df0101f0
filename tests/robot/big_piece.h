// Builds pieces of two by two cells that can be dragged.
#pragma once
#include "pieces/multicellular_piece_board_observer.h"
#include "pieces/piece_builders.h"

class BigPieceBuilder : public SimplePieceBuilder {
public:
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        AddObserver(*piece, New<MulticellularPieceBoardObserver>(BoardPosition::GetRect({}, 2, 2)));
        return piece;
    }
};
