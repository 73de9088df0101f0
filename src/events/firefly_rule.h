// Rule for events with fireflies of their own. The player taps a firefly to get the tokens or the energy that it
// carries.
#pragma once
#include "events/event_rule.h"

class FireflyRule : public EventRule {
public:
    // Stops all fireflies on an event's island. Call when all stages are reached or the time is up.
    static void SendNone();

protected:
    void Begin() override;
    void End() override;
};
