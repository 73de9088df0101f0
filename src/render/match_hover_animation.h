#pragma once
#include <vector>
#include "core/board_position.h"
#include "render/board_animation.h"

class PieceBoardElementView;

// Preview of a merge while a piece is dragged: the pieces that would merge are highlighted and lean towards the dragged
// one.
class MatchHoverAnimation : public BoardAnimation {
public:
    // The cell where the dragged piece would land, and the piece's own cell.
    BoardPosition HoverPosition, From;
    std::vector<BoardPosition> PiecePositions;  // The cells that would merge.
    void Animate(BoardRenderer& context) override;
    void StopAnimation(BoardRenderer& context) override;
    void RevertAnimation(BoardRenderer& context);  // Like StopAnimation(), but the pieces return smoothly.

private:
    void Lean(const BoardRenderer& context, PieceBoardElementView& view, BoardPosition cell);
    std::vector<Handle<PieceBoardElementView>> lit_, leaning_;
    bool isRevert = false;
};
