// The "!" on a button behind which something waits for the player: shakes now and then, gone as its window closes.
#pragma once
#include "engine/scene/animator.h"

class WarningMark : public Behaviour {
public:
    static void Describe(Fields<WarningMark>&) {}
    void Show(bool on);
    bool IsShown() const { return shown_; }

private:
    bool shown_ = false;
    Connection closed_;
};
