// Opens the link of a text that is tapped: a text's <link="https://...">. Stands beside its label.
#pragma once
#include "engine/ui/touch.h"

class TextLink : public TouchPart {
public:
    Signal<int> OnDown;  // with the finger, as a button's
    static void Describe(Fields<TextLink>& f);
    bool TakesPress() const override { return true; }
    void Down(const Finger& finger) override { OnDown(finger.id); }
    void Click(const Finger& finger) override;
};
