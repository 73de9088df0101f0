// The bubbles, timers and progress bars above a piece. Nothing shows yet.
#pragma once
#include "core/entity.h"
#include "pieces/piece_board_observer.h"

class ViewDefinitionComponent : public Component<ViewDefinitionComponent, ECSEntity>, public IPieceBoardObserver {
public:
    virtual void OnDrag(bool /*isEnd*/) {}  // the piece is dragged: hides them; it came to rest: shows them again
    virtual void OnSwap(bool /*isEnd*/) {}  // the same while it changes places with another
    virtual void HideOutOfReach() {}        // no path leads to the piece any more
};
