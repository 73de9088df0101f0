// Pieces that change places, or go back to where they stand. The registry of views says the new cells from the start.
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
    void StopAnimation(BoardRenderer& context) override;  // it is there at once
    bool MovesTo(BoardPosition cell) const override { return At == cell; }

private:
    Handle<BoardElementView> view_;
};

class MovePieceFromToAnimation : public BoardAnimation {
public:
    MovePieceFromToAnimation(BoardPosition from, BoardPosition to) : From(from), To(to) {}
    BoardPosition From, To;
    void Animate(BoardRenderer& context) override;
    void StopAnimation(BoardRenderer& context) override;  // it is there at once
    bool MovesTo(BoardPosition cell) const override { return To == cell; }
};

// Each from its cell to the one in the same place of the list. Who makes room stands before who takes it.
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

class MulticellularSwapPiecesAnimation : public BoardAnimation {  // a large piece and those that stood in its way
public:
    std::shared_ptr<Piece> MulticellularPiece;
    std::vector<std::shared_ptr<Piece>> AllPieces;       // the large one first, once a cell
    std::vector<BoardPosition> AllSpace, FromPositions;  // where each of them stands now; where the large one stood
    BoardPosition To;
    void Animate(BoardRenderer& context) override;
};

class BouncePieceAnimation : public BoardAnimation {  // it squashes and springs back where it stands
public:
    explicit BouncePieceAnimation(BoardPosition from) : From(from) {}
    BoardPosition From;
    Handle<BoardElementView> BoardElement;  // none: the view in that cell
    void Animate(BoardRenderer& context) override;
};
