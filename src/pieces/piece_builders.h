// Piece builders: classes that create the usual kinds of pieces. Features add piece builders for their own pieces.
#pragma once
#include "board/piece.h"
#include "board/piece_board_observer.h"
#include "board/piece_builder.h"

// Base of most builders. The piece has a layer, observers, a path lock and a position cache, and can be merged.
class GenericPieceBuilder : public IPieceBuilder {
public:
    std::shared_ptr<Piece> Build(int pieceType, BoardController& context) const override;

    // Adds the observer as a component of the piece. It is notified when the piece is added to the board, moved or
    // removed.
    template <class T>
    static void AddObserver(Piece& piece, std::shared_ptr<T> observer) {
        if (!piece.RegisterComponent(observer)) return;
        if (auto observers = piece.Observers()) observers->RegisterObserver(std::move(observer));
    }

protected:
    virtual void AddMatchableComponent(Piece& piece) const;
};

// A piece that can be dragged.
class SimplePieceBuilder : public GenericPieceBuilder {
public:
    std::shared_ptr<Piece> Build(int pieceType, BoardController& context) const override;
};

// Large pieces: wonders, their plinths, mines. They can be dragged, but not merged.
class MulticellularPieceBuilder : public SimplePieceBuilder {
public:
    // Offsets of the piece's cells from its anchor.
    std::vector<BoardPosition> Mask = BoardPosition::GetRect({}, 2, 2);
    std::shared_ptr<Piece> Build(int pieceType, BoardController& context) const override;
};

// Builds pieces of the type Empty, which only lock their cell.
class EmptyPieceBuilder : public IPieceBuilder {
public:
    std::shared_ptr<Piece> Build(int pieceType, BoardController& context) const override;
};

// Returns the builders of all types that can be on a board.
PieceBuilders BuildPieceBuilders();
