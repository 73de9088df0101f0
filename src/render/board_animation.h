// Something that moves on the board after an action has changed it. The action fills its fields, connects to its end
// and queues it on the renderer; the board itself is as it will be already. Locks are the action's business:
//     auto move = New<MovePieceFromToAnimation>(from, to);
//     move->OnComplete.Connect(Always{[self = Share(this)] { self->Unlock(); }});
//     board.GetComponent<BoardRenderer>()->AddAnimationToQueue(move);
//
// Every animation completes exactly once, whatever became of the views that it moves: they may be gone at any time.
// Its tweens are its own and end with it.
#pragma once
#include "core/board_position.h"
#include "engine/base/signal.h"

class BoardElementView;
class BoardRenderer;

class BoardAnimation : public Object {
public:
    Signal<BoardAnimation&> OnComplete;  // called while it still counts as running

    virtual void Animate(BoardRenderer& context) = 0;            // starts it, once; it completes itself
    virtual void StopAnimation(BoardRenderer&) {}                // somebody needs its views now
    virtual bool MovesTo(BoardPosition) const { return false; }  // one piece, to that cell
    void CompleteAnimation(BoardRenderer& context);
};
