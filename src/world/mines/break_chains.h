// The chains of a mine break: the camera comes as close as it can, they rattle and burst. No finger reaches the
// board meanwhile.
#pragma once
#include "board/piece.h"
#include "render/board_animation.h"

class BreakChainsAnimation : public BoardAnimation {
public:
    explicit BreakChainsAnimation(Handle<Piece> mine) : Mine(mine) {}
    Handle<Piece> Mine;
    void Animate(BoardRenderer& context) override;
};
