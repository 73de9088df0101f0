// Events whose fireflies fly with the others, and carry something for it.
#pragma once
#include "events/event_rule.h"

class FireflyRule : public EventRule {
public:
    static void SendNone();  // an island that is over has seen the last of them

protected:
    void Begin() override;
    void End() override;
};
