// Asks whether a timer shall end now, for its price. Nobody asks yet: then only the button of the timer's own panel
// ends it.
#pragma once
#include "core/service.h"
#include "core/timer.h"

struct SkipTimerOffer {
    Handle<TimerComponent> Timer;
    std::string Text;
    std::string Location, Reason;  // for reports
    int Piece = -1;                // the type that is waited for; -1: none is shown
    Later<> OnCancel = {};         // calls the builder back; none: there is no such button
};

class ISkipTimerWindow : public Object {
public:
    virtual void Ask(SkipTimerOffer offer) = 0;
};
class SkipTimerService : public QvService<ISkipTimerWindow> {
public:
    static void Ask(SkipTimerOffer offer) {
        if (const auto window = Current()) window->Ask(std::move(offer));
    }
};
