// A bar in as many parts as there are steps of work. The next one to be spent is pale.
#pragma once
#include "engine/ui/graphic.h"

class StepsBar : public Behaviour {
public:
    static void Describe(Fields<StepsBar>& f);
    void Init(int steps);              // -1: without an end, so that nothing is shown
    void Show(float now, float next);  // parts of the whole that are left
    void OnReturned() override { Init(0); }

private:
    Handle<Image> now_, next_;
    Handle<Box> dots_;
};
