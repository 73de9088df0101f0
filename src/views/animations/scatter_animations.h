// Animations of pieces that jump out of another piece onto free cells around it.
#pragma once
#include <functional>
#include <string>
#include <vector>
#include "board/piece.h"
#include "core/board_position.h"
#include "render/board_animation.h"

// Throws out the contents of a piece. All new pieces land at the same time.
class ScatterPiecesAnimation : public BoardAnimation {
public:
    using Pieces_ = std::vector<std::shared_ptr<Piece>>;
    BoardPosition From;
    Pieces_ Pieces;  // The new pieces, which are on the board already.
    // Called near the end of the animation: replaces the source on the board and returns the new pieces. Null: the
    // source stays.
    std::function<Pieces_()> Replace;
    std::string LeaveResource;  // The effect with which a replaced source disappears.
    bool RewardEffect = false;
    void Animate(BoardRenderer& context) override;

private:
    void ReplaceSource(BoardRenderer& context);
};

// Throws out the products of a piece. They land one after the other.
class ReproductionPieceAnimation : public BoardAnimation {
public:
    BoardPosition From;
    // The view that throws the pieces, with sparks. Null: the view at `From`, without sparks.
    Handle<BoardElementView> BoardElement;
    std::vector<std::shared_ptr<Piece>> Pieces;
    // The effect for each piece type, played when the piece lands.
    std::function<std::string(int pieceType)> AnimationResourceSearch;
    void Animate(BoardRenderer& context) override;
};
