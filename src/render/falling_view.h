// Lets a view fall to a position: at constant speed first, and accelerating below a given height. If the view `Before`
// falls ahead, this view keeps a minimum distance.
//     view.Owner()->GetOrAdd<FallingView>()->FallTo({.To = place, .FasterBelow = 4, .Before = other});
#pragma once
#include "render/board_element_view.h"

class FallingView : public Behaviour {
public:
    struct Way {
        Vec3 To;                // Target, relative to the parent object.
        float FasterBelow = 0;  // The view accelerates while its y is below this value.
        // In units per second, and per second squared.
        float Speed = 600, Acceleration = 1500;
        Handle<BoardElementView> Before = {};
        float Apart = 0;  // Minimum distance from `Before`.
    };
    void FallTo(Way way);
    void Stop() { falls_ = false; }  // The view stays where it is.
    bool IsReachedPosition() const { return !falls_; }
    float FallingTime() const { return falling_; }  // Seconds since the view began to accelerate.

    void Update() override;
    void OnTaken() override { Stop(); }

private:
    Way way_;
    bool falls_ = false;
    float falling_ = 0;
};
