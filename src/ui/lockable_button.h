// A button that can be locked. It is grey then, and a click only shows an error message: the reason `why`, or a general
// text if `why` is empty.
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
