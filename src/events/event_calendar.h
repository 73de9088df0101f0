// When events run where no server says so: the calendar of content/events.tsv, counted from the player's first day. On
// the board logic before the events themselves.
#pragma once
#include "core/entity.h"

class EventCalendar : public Component<EventCalendar, ECSEntity> {
public:
    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void Look();
};
