// Base class for pieces that work on the piece they are dropped onto, such as red-caps.
#pragma once
#include "board/piece_board_observer.h"
#include "core/board_position.h"
#include "core/entity.h"

class BaseWorkerPieceBoardObserver : public Component<BaseWorkerPieceBoardObserver>, public IPieceBoardObserver {
public:
    // Starts work on the piece at `position`. Returns false if that isn't possible. `isDrag`: true if the player
    // dropped this piece there, false if they tapped a button. Only for analytics.
    virtual bool Use(BoardPosition position, bool isDrag) = 0;
    virtual int Delay() const { return 0; }  // Seconds of building time that the piece can save.
};
