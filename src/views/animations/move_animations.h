// Animations of pieces that move, swap places or return to their cell. As soon as an animation starts,
// BoardRenderer::GetElementAt() finds the views under their new cells.
#pragma once
#include <vector>
#include "board/piece.h"
#include "core/board_position.h"
#include "render/board_animation.h"

class ResetPiecePositionAnimation : public BoardAnimation {
public:
    explicit ResetPiecePositionAnimation(BoardPosition at) : At(at) {}
    BoardPosition At;
    void Animate(BoardRenderer& context) override;
    void StopAnimation(BoardRenderer& context) override;  // Puts the view in its cell at once.
    bool MovesTo(BoardPosition cell) const override { return At == cell; }

private:
    Handle<BoardElementView> view_;
};

class MovePieceFromToAnimation : public BoardAnimation {
public:
    MovePieceFromToAnimation(BoardPosition from, BoardPosition to) : From(from), To(to) {}
    BoardPosition From, To;
    void Animate(BoardRenderer& context) override;
    void StopAnimation(BoardRenderer& context) override;  // Puts the view in its cell at once.
    bool MovesTo(BoardPosition cell) const override { return To == cell; }
};

// Moves each piece from `From[i]` to `To[i]`. The order matters: a cell must be free before another piece moves there.
class MovePiecesFromToAnimation : public BoardAnimation {
public:
    MovePiecesFromToAnimation(std::vector<BoardPosition> from, std::vector<BoardPosition> to)
        : From(std::move(from)), To(std::move(to)) {}
    std::vector<BoardPosition> From, To;
    void Animate(BoardRenderer& context) override;
};

class SwapPiecesAnimation : public BoardAnimation {
public:
    SwapPiecesAnimation(BoardPosition a, BoardPosition b) : PointA(a), PointB(b) {}
    BoardPosition PointA, PointB;
    void Animate(BoardRenderer& context) override;
};

// A large piece swaps places with the pieces in its way.
class MulticellularSwapPiecesAnimation : public BoardAnimation {
public:
    std::shared_ptr<Piece> MulticellularPiece;
    // The large piece, once for each of its cells, then the displaced pieces.
    std::vector<std::shared_ptr<Piece>> AllPieces;
    // `AllSpace`: the new cells of `AllPieces`. `FromPositions`: the former cells of the large piece.
    std::vector<BoardPosition> AllSpace, FromPositions;
    BoardPosition To;
    void Animate(BoardRenderer& context) override;
};

class BouncePieceAnimation : public BoardAnimation {  // Squashes a view, which then springs back.
public:
    explicit BouncePieceAnimation(BoardPosition from) : From(from) {}
    BoardPosition From;
    Handle<BoardElementView> BoardElement;  // Null: the view at `From`.
    void Animate(BoardRenderer& context) override;
};
