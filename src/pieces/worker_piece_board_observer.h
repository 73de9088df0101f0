// On a piece that works where it is dropped.
#pragma once
#include "board/piece_board_observer.h"
#include "core/board_position.h"
#include "core/entity.h"

class BaseWorkerPieceBoardObserver : public Component<BaseWorkerPieceBoardObserver>, public IPieceBoardObserver {
public:
    // Puts it to work on the piece there; false, explained to the player, when it can't.
    virtual bool Use(BoardPosition position, bool isDrag) = 0;
    virtual int Delay() const { return 0; }  // seconds of work that it saves
};
