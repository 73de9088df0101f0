// An islander beside the content of a window. Call Enter() when the window opens and Leave() when it closes: the
// islander slides in and out together with the window.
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
    Handle<IslanderView> islander_;
};
