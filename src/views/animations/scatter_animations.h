// Pieces that jump out of another one onto free cells around it.
#pragma once
#include <functional>
#include <string>
#include <vector>
#include "board/piece.h"
#include "core/board_position.h"
#include "render/board_animation.h"

class ScatterPiecesAnimation : public BoardAnimation {  // what a piece holds: they land together
public:
    using Pieces_ = std::vector<std::shared_ptr<Piece>>;
    BoardPosition From;
    Pieces_ Pieces;                    // each in its cell already
    std::function<Pieces_()> Replace;  // in time, lets others take the place of the source; none: it stays
    std::string LeaveResource;         // the effect with which it goes then
    bool RewardEffect = false;
    void Animate(BoardRenderer& context) override;

private:
    void ReplaceSource(BoardRenderer& context);
};

class ReproductionPieceAnimation : public BoardAnimation {  // what a piece sends out, one after the other
public:
    BoardPosition From;
    Handle<BoardElementView> BoardElement;  // that they come out of, in sparks; none: the view in that cell
    std::vector<std::shared_ptr<Piece>> Pieces;
    std::function<std::string(int pieceType)> AnimationResourceSearch;  // the effect in which each of them arrives
    void Animate(BoardRenderer& context) override;
};
