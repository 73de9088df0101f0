// Asks whether a timer shall end now, for its price.
#pragma once
#include "core/timer.h"

struct SkipTimerOffer {
    Handle<TimerComponent> Timer;
    std::string Text;
    std::string Location, Reason;  // for reports; the reason is the name of the piece that is shown
    Later<> OnCancel = {};         // calls the builder back; none: there is no such button
    void Show() const;             // nothing when it ends by itself in a moment
};
