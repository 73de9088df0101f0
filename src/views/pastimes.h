// Idle animations for characters on the board. When the Animator enters the state "Idle", one of `states` is chosen at
// random and played after a short pause. Each of these states must lead back to "Idle". List a state twice to play it
// more often.
#pragma once
#include "engine/scene/fields.h"

class Pastimes : public Behaviour {
public:
    static void Describe(Fields<Pastimes>& f) { f.Field("states", &Pastimes::states_); }
    void OnCreated() override;

private:
    void OnState(const std::string& state);
    std::vector<std::string> states_;
};
