// The "!" on a button or tab that the player should look at. Shakes every few seconds. Disappears with its window.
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
