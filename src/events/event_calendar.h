// When events run where no server says so: the calendar of content/events.tsv, counted from the player's first day.
#pragma once
#include "events/event_schedule.h"

struct EventCalendar {
    static bool Update(EventSchedule& schedule);  // false: it is as it was
};
