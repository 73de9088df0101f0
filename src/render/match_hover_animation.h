#pragma once
#include <vector>
#include "core/board_position.h"
#include "render/board_animation.h"

class PieceBoardElementView;

// While a piece is dragged over like ones: they lean towards it, as a promise of what letting go would do.
class MatchHoverAnimation : public BoardAnimation {
public:
    BoardPosition HoverPosition, From;          // the cell under the dragged piece, and the one that it comes from
    std::vector<BoardPosition> PiecePositions;  // the field that would merge
    void Animate(BoardRenderer& context) override;
    void StopAnimation(BoardRenderer& context) override;
    void RevertAnimation(BoardRenderer& context);  // the piece moved on: they lean back

private:
    void Lean(const BoardRenderer& context, PieceBoardElementView& view, BoardPosition cell);
    std::vector<Handle<PieceBoardElementView>> lit_, leaning_;
    bool isRevert = false;
};
