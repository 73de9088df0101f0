#include "ui/progress_bar.h"
#include <algorithm>

static const InTemplates<ProgressBar> bar("ProgressBar");

void ProgressBar::Describe(Fields<ProgressBar>& f) {
    f.Field("seconds", &ProgressBar::seconds_)
        .Bind("fill", &ProgressBar::fill_)
        .BindIfAny("label", &ProgressBar::label_);
}
void ProgressBar::Show(float part, bool animated) {
    part_ = std::clamp(part, 0.0F, 1.0F);
    Tween::Kill(fill_);
    if (animated)
        Tween(this).RealTime().Tagged(fill_).Append(
            To(fill_, &Image::FillAmount, &Image::SetFillAmount, part_, seconds_));
    else fill_->SetFillAmount(part_);
}
void ProgressBar::Show(int current, int target, bool animated) {
    if (label_) label_->SetText(std::to_string(current) + "/" + std::to_string(target));
    Show(target > 0 ? static_cast<float>(current) / static_cast<float>(target) : 1, animated);
}
