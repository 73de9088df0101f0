// Lets a view of the board fall to a place: steadily at first, and faster and faster below a height. It keeps its
// distance from the view that falls before it.
//     view.Where()->GetOrAdd<FallingView>()->FallTo({.To = place, .FasterBelow = 4, .Before = other});
#pragma once
#include "render/board_element_view.h"

class FallingView : public Behaviour {
public:
    struct Way {
        Vec3 To;                                 // in its parent
        float FasterBelow = 0;                   // of its height there
        float Speed = 600, Acceleration = 1500;  // units a second, and a second more
        Handle<BoardElementView> Before = {};
        float Apart = 0;  // from that one, at least
    };
    void FallTo(Way way);
    void Stop() { falls_ = false; }  // where it is
    bool IsReachedPosition() const { return !falls_; }
    float FallingTime() const { return falling_; }  // seconds since it became faster

    void Update() override;
    void OnTaken() override { Stop(); }

private:
    Way way_;
    bool falls_ = false;
    float falling_ = 0;
};
