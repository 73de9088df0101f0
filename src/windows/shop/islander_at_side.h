// A place beside the middle of a window, into which an islander slides as the window comes, and out again as it goes.
#pragma once
#include "engine/scene/moves.h"
#include "quests/islander_view.h"

class IslanderAtSide : public Behaviour {
public:
    static void Describe(Fields<IslanderAtSide>&) {}
    void Enter(std::string_view id);
    void Leave();

private:
    void Slide(float from, float to, double seconds, Ease::Fn ease);
    Handle<IslanderView> who_;
};
