// An animation of views on the board. An action changes the board at once; the animation shows the change afterwards.
// The action creates and queues the animation, locks the cells, and unlocks them in OnComplete:
//     auto move = New<MovePieceFromToAnimation>(from, to);
//     move->OnComplete.Connect(Always{[self = Share(this)] { self->Unlock(); }});
//     board.GetComponent<BoardRenderer>()->AddAnimationToQueue(move);
//
// Each animation must complete exactly once, even if its views are destroyed before the end: otherwise, the cells stay
// locked. Create its tweens with Tween(this), so that they end with the animation.
#pragma once
#include "core/board_position.h"
#include "engine/base/signal.h"

class BoardElementView;
class BoardRenderer;

class BoardAnimation : public Object {
public:
    Signal<BoardAnimation&> OnComplete;  // Raised at the end. The renderer still lists the animation then.

    virtual void Animate(BoardRenderer& context) = 0;  // Called once, to start. Must lead to CompleteAnimation().
    virtual void StopAnimation(BoardRenderer&) {}  // Ends the animation early, because its views are needed elsewhere.
    virtual bool MovesTo(BoardPosition) const { return false; }  // True if a single piece is moved to this cell.
    void CompleteAnimation(BoardRenderer& context);
};
