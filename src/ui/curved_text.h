// Bends the text beside it into an arch, as on a banner, and may write it letter by letter out of the air.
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
    float height_ = 30;  // of the middle over both ends; below 0 it hangs
    float seconds_ = 0;  // that it takes to write, each time that it comes
    float shown_ = 1, drawn_ = 1;
    Started watching_;
    Vec2 bent_{-1e9F, 0};  // where its first letter stands since
};
