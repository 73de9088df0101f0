// Opens the link of a text that is tapped: a text's <link="https://...">. Stands beside its label.
#pragma once
#include "engine/ui/touch.h"

class TextLink : public TouchPart {
public:
    static void Describe(Fields<TextLink>&) {}
    bool TakesPress() const override { return true; }
    void Click(const Finger& finger) override;
};
