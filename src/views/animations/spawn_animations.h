// Animations of pieces that appear on the board or leave it.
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
    std::string AnimationResource;  // The effect that brings the piece. Empty: the piece just grows.
    // Seconds until the piece begins to grow. Ignored if there is an AnimationResource.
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

class CollapsePieceToAnimation : public BoardAnimation {  // Several pieces fly into one cell and disappear.
public:
    BoardPosition To;
    std::vector<BoardPosition> Positions;
    // The effect for each piece type. Empty: the piece just shrinks.
    std::function<std::string(int pieceType)> AnimationResourceSearch;
    // Keeps the removed pieces alive until their effects are chosen.
    std::vector<std::shared_ptr<Piece>> Pieces;
    float Delay = 0;
    void Animate(BoardRenderer& context) override;

private:
    void OnPartEnded(BoardRenderer& context);
    std::size_t completeCount = 0;
    // The views of the removed pieces. They belong to no cell any more, so this animation returns them to the pool at
    // its end.
    std::vector<Handle<BoardElementView>> views_;
};
