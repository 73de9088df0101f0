// "Tap to continue": comes after a while, and breathes.
#pragma once
#include "engine/ui/label.h"

class TapToContinue : public Behaviour {
public:
    static void Describe(Fields<TapToContinue>&) {}
    void Show(double after = 0);
    void Hide();
};
