// A progress bar with one part for each step of work. The part for the next step is pale.
#pragma once
#include "engine/ui/graphic.h"

class StepsBar : public Behaviour {
public:
    static void Describe(Fields<StepsBar>& f);
    void Init(int steps);              // -1: unlimited steps; hides the bar.
    void Show(float now, float next);  // Fractions of the work that are left: now, and after the next step.
    void OnReturned() override { Init(0); }

private:
    Handle<Image> now_, next_;
    Handle<Box> dots_;
};
