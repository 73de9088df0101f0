// Little things that somebody on the board does while nobody wants anything of him: states of his animator, one after
// the other, by chance, each from "Idle" and back to it.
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
