// What a tap on a piece does. Nothing yet.
#pragma once
#include "core/board_position.h"
#include "core/entity.h"

class TouchReactionComponent : public Component<TouchReactionComponent, ECSEntity> {
public:
    virtual bool Touch(BoardPosition /*position*/) { return false; }  // whether it did anything
    virtual bool IsIdle() const { return false; }                     // as if there were none, for now
    virtual bool IsHelp() const { return false; }                     // it tells what the piece needs, and no more
};
