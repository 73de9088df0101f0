// Pieces that appear on the board or leave it.
#pragma once
#include <functional>
#include <string>
#include <vector>
#include "board/piece.h"
#include "core/board_position.h"
#include "render/board_animation.h"

class SpawnPieceAtAnimation : public BoardAnimation {
public:
    SpawnPieceAtAnimation(std::shared_ptr<Piece> piece, BoardPosition at) : CreatedPiece(std::move(piece)), At(at) {}
    std::shared_ptr<Piece> CreatedPiece;
    BoardPosition At;
    std::string AnimationResource;  // an effect that brings the piece; none: it grows
    float Delay = 0;
    void Animate(BoardRenderer& context) override;
};

class SpawnPiceAndJumpAnimation : public BoardAnimation {
public:
    SpawnPiceAndJumpAnimation(std::shared_ptr<Piece> piece, BoardPosition from, BoardPosition to)
        : CreatedPiece(std::move(piece)), From(from), To(to) {}
    std::shared_ptr<Piece> CreatedPiece;
    BoardPosition From, To;
    void Animate(BoardRenderer& context) override;
};

class CollapsePieceToAnimation : public BoardAnimation {  // their views shrink into one cell
public:
    BoardPosition To;
    std::vector<BoardPosition> Positions;
    std::function<std::string(int pieceType)> AnimationResourceSearch;  // the effect for each of them
    std::vector<std::shared_ptr<Piece>> Pieces;                         // off the board, until they were asked
    float Delay = 0;
    void Animate(BoardRenderer& context) override;

private:
    void OneMore(BoardRenderer& context);
    std::size_t completeCount = 0;
    std::vector<Handle<BoardElementView>> views_;  // off the registry, back to the pool all together
};
