// A place beside the middle of a window, into which an islander slides.
#pragma once
#include "engine/scene/moves.h"
#include "quests/islander_view.h"

class IslanderAtSide : public Behaviour {
public:
    static void Describe(Fields<IslanderAtSide>&) {}
    void Enter(std::string_view id);
    void Leave() { Slide(-480, -1300, Ease::InBack); }

private:
    void Slide(float from, float to, Ease::Fn ease);
    Handle<IslanderView> who_;
};
