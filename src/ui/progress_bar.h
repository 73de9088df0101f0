// A progress bar, as in the template ui/bar.
#pragma once
#include "engine/ui/label.h"

class ProgressBar : public Behaviour {
public:
    static void Describe(Fields<ProgressBar>& f);
    void Show(float part, bool animated = true);               // `part`: from 0 to 1.
    void Show(int current, int target, bool animated = true);  // Also writes "5/8" on the bar.
    float Part() const { return part_; }

private:
    Handle<Image> fill_;
    Handle<Label> label_;
    float seconds_ = 0.5F, part_ = 0;
};
