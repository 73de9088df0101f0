// Bends the text of the label on the same object into an arch. The text can also fade in letter by letter.
#pragma once
#include "engine/ui/label.h"

class CurvedText : public Behaviour {
public:
    static void Describe(Fields<CurvedText>& f);
    void OnEnabled() override;
    void OnDisabled() override { StopRoutine(std::exchange(watching_, nullptr)); }

private:
    Routine Watch();
    void Refresh();
    void Bend(RichText& text) const;
    float height_ = 30;  // Height of the arch: how far its middle is above its ends. Negative: below them.
    float seconds_ = 0;  // How long the text takes to appear. 0: visible at once.
    float shown_ = 1, drawn_ = 1;
    Started watching_;
    // Where Bend() has put a corner of the first letter. If the letter is elsewhere now, the text has a new layout and
    // must be bent again.
    Vec2 bent_corner_{-1e9F, 0};
};
