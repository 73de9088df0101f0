// Gives all texts below it the size at which the longest of them fits, as the buttons beside each other want it.
#pragma once
#include "engine/scene/fields.h"

class SameTextSize : public Behaviour {
public:
    static void Describe(Fields<SameTextSize>& f) {
        f.Field("size", &SameTextSize::size_).Field("least", &SameTextSize::least_);
    }
    void OnEnabled() override;  // at the end of the frame: by then they have their texts

private:
    float size_ = 44, least_ = 14;
};
