// A window that offers to end a timer now for its price. It can also offer a video ad that shortens the timer, and a
// button that calls the builder back.
#pragma once
#include "core/timer.h"

struct SkipTimerOffer {
    static constexpr auto kWindow = "SkipTimerWindow";
    Handle<TimerComponent> Timer;
    std::string Text;
    std::string Location, Reason;  // For analytics. `Reason`: name of the piece type.
    bool IsShowAd = false;         // Offers a video ad that shortens the timer.
    Later<> OnCancel = {};         // Calls the builder back. If not set, there is no button for this.
    std::string Shown = Reason;    // Name of the piece type in the picture.
    void Show() const;             // Does nothing if less than a second is left.
};
