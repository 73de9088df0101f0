// A button that can be locked: its face is grey, and a tap only tells the player that it can't be pressed now.
#pragma once
#include "engine/ui/controls.h"

class LockableButton : public Button {
public:
    static void Describe(Fields<LockableButton>&) {}
    void SetLocked(bool on);
    bool IsLocked() const { return locked_; }
    void Click(const Finger& f) override;

private:
    bool locked_ = false;
};
