// The text "Tap to continue": fades in after some seconds, then pulses. Starts when its object is activated:
//     {"TapToContinue": {"after": 1}}
#pragma once
#include "engine/ui/label.h"

class TapToContinue : public Behaviour {
public:
    static void Describe(Fields<TapToContinue>& f) { f.Field("after", &TapToContinue::after_); }
    void Show(double after = 0);
    void Hide();
    void OnEnabled() override { Show(after_); }

private:
    float after_ = 0;
};
