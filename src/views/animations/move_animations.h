// Pieces that change places, or go back to where they stand.
#pragma once
#include <vector>
#include "board/board_position.h"
#include "pieces/piece.h"
#include "render/board_animation.h"

class ResetPiecePositionAnimation : public BoardAnimation {
public:
    explicit ResetPiecePositionAnimation(BoardPosition at) : At(at) {}
    BoardPosition At;
};

class MovePieceFromToAnimation : public BoardAnimation {
public:
    MovePieceFromToAnimation(BoardPosition from, BoardPosition to) : From(from), To(to) {}
    BoardPosition From, To;
};

class MovePiecesFromToAnimation : public BoardAnimation {  // each from its cell to the one in the same place of the list
public:
    MovePiecesFromToAnimation(std::vector<BoardPosition> from, std::vector<BoardPosition> to) : From(std::move(from)), To(std::move(to)) {}
    std::vector<BoardPosition> From, To;
};

class SwapPiecesAnimation : public BoardAnimation {
public:
    SwapPiecesAnimation(BoardPosition a, BoardPosition b) : PointA(a), PointB(b) {}
    BoardPosition PointA, PointB;
};

class MulticellularSwapPiecesAnimation : public BoardAnimation {  // a large piece and those that stood in its way
public:
    std::shared_ptr<Piece> MulticellularPiece;
    std::vector<std::shared_ptr<Piece>> AllPieces;      // the large one first, once a cell
    std::vector<BoardPosition> AllSpace, FromPositions; // where each of them stands now; where the large one stood
    BoardPosition To;
};
