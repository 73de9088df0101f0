// Gives all labels inside its object the same text size, at which the longest text still fits. For rows of buttons.
#pragma once
#include "engine/scene/fields.h"

class SameTextSize : public Behaviour {
public:
    static void Describe(Fields<SameTextSize>& f) {
        f.Field("size", &SameTextSize::size_).Field("least", &SameTextSize::least_);
    }
    void OnEnabled() override;  // Works at the end of the frame, when the labels have their texts.

private:
    float size_ = 44, least_ = 14;
};
