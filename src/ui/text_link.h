// Opens a link in the text of a label when the player taps it: <link="https://...">. Add this to the label's object.
#pragma once
#include "engine/ui/touch.h"

class TextLink : public TouchPart {
public:
    Signal<int> OnDown;  // Raised when a finger comes down on the text, with the finger's id.
    static void Describe(Fields<TextLink>& f);
    bool TakesPress() const override { return true; }
    void Down(const Finger& finger) override { OnDown(finger.id); }
    void Click(const Finger& finger) override;
};
