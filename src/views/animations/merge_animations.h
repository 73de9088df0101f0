// Animations of a merge: first the merged pieces fly together, then, one board step later, the new pieces appear. The
// merge is complete when the new pieces have grown.
#pragma once
#include <vector>
#include "board/board_actions.h"
#include "board/piece.h"
#include "core/board_position.h"
#include "render/board_animation.h"

// Marks a piece that is replaced right away, such as a building site that needs no time. A merge creates no view for
// such a piece.
class TransientPieceComponent : public Component<TransientPieceComponent> {};

class MatchPieceToAnimation : public BoardAnimation {
public:
    BoardPosition To;
    // Cells of the merged pieces. The animation removes the views of these pieces at its end.
    std::vector<BoardPosition> Positions;
    std::vector<std::shared_ptr<Piece>> NextPieces;
    void Animate(BoardRenderer& context) override;

private:
    void PlaySoundByMergeType(const BoardRenderer& context) const;
};

class MatchSpawnPiecesAtAnimation : public BoardAnimation {
public:
    std::vector<std::shared_ptr<Piece>> Pieces;  // The new pieces, which are on the board already.
    void Animate(BoardRenderer& context) override;

private:
    bool SpawnByEffect(BoardRenderer& context, PieceBoardElementView& view, const Piece& piece);
    void OnPartEnded(BoardRenderer& context);
    int left_ = 1;  // Effects in progress, plus 1 for the growth of the other pieces.
};

// Queue this action to start an animation in a later board step.
class AnimationStartAction : public IBoardAction {
public:
    explicit AnimationStartAction(std::shared_ptr<BoardAnimation> animation) : Animation(std::move(animation)) {}
    std::shared_ptr<BoardAnimation> Animation;
    bool PerformAction(BoardController& board) override;
};
