// The animation that unlocks a chained mine: the camera moves close, and the chains rattle and burst. The player can't
// touch the board until the animation is over.
#pragma once
#include "board/piece.h"
#include "render/board_animation.h"

class BreakChainsAnimation : public BoardAnimation {
public:
    explicit BreakChainsAnimation(Handle<Piece> mine) : Mine(mine) {}
    Handle<Piece> Mine;
    void Animate(BoardRenderer& context) override;
};
