// Events whose fireflies fly with the others, and carry something for it.
#pragma once
#include "events/event_rule.h"

class FireflyRule : public EventRule {
protected:
    void Begin() override;
    void End() override;
};
