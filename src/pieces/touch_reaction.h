// Base class for the reaction of a piece to a tap. Most pieces use PieceTap (world/taps.h).
#pragma once
#include "core/board_position.h"
#include "core/entity.h"

class TouchReactionComponent : public Component<TouchReactionComponent, ECSEntity> {
public:
    virtual bool Touch(BoardPosition /*position*/) { return false; }  // Called on a tap. True if it had an effect.
    virtual bool IsIdle() const { return false; }                     // True while a tap has no effect.
    // True if a tap only explains what the piece needs. If a mine or tree is visible behind the piece, that one gets
    // the tap instead.
    virtual bool IsHelp() const { return false; }
};
