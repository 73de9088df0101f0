// Asks whether a timer shall end now, for its price. A film may shorten it, and who works on it can be called back.
#pragma once
#include "core/timer.h"

struct SkipTimerOffer {
    static constexpr auto kWindow = "SkipTimerWindow";
    Handle<TimerComponent> Timer;
    std::string Text;
    std::string Location, Reason;  // for reports; the reason is the name of the piece
    bool IsShowAd = false;         // a film can be watched instead
    Later<> OnCancel = {};         // calls the builder back; none: there is no such button
    std::string Shown = Reason;    // the piece in the picture
    void Show() const;             // nothing when it ends by itself in a moment
};
