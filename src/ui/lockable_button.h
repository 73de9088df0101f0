// A button that can be locked: its face is grey, and a tap only tells the player why, or that it can't be pressed now.
#pragma once
#include <string>
#include "engine/ui/controls.h"

class LockableButton : public Button {
public:
    static void Describe(Fields<LockableButton>&) {}
    void SetLocked(bool on, std::string why = {});
    bool IsLocked() const { return locked_; }
    void Click(const Finger& f) override;

private:
    bool locked_ = false;
    std::string why_;
};
