// The builders of the game's own pieces. Features bring more of their own.
#pragma once
#include "board/piece.h"
#include "board/piece_board_observer.h"
#include "board/piece_builder.h"

// Layer, observers, path lock and position cache; and the piece takes part in merges.
class GenericPieceBuilder : public IPieceBuilder {
public:
    std::shared_ptr<Piece> Build(int pieceType, BoardController& context) const override;

    // Makes the observer a component of the piece, then tells it of every change on the board.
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

// A large piece that can be dragged: wonders, their pedestals, mines.
class MulticellularPieceBuilder : public SimplePieceBuilder {
public:
    std::vector<BoardPosition> Mask = BoardPosition::GetRect({}, 2, 2);  // its cells, from the lowest one
    std::shared_ptr<Piece> Build(int pieceType, BoardController& context) const override;
};

// An empty cell of type 0: it only locks its cell.
class EmptyPieceBuilder : public IPieceBuilder {
public:
    std::shared_ptr<Piece> Build(int pieceType, BoardController& context) const override;
};

// The builders of all types that can stand on a board.
PieceBuilders BuildPieceBuilders();
