// When events run where no server says so: the calendar of content/events.tsv, counted from the player's first day.
// Whatever date her clock shows, and wherever she travels, each event keeps its hours and its number. On the board
// logic before the events themselves.
#pragma once
#include "core/entity.h"
#include "core/event_games.h"

struct CalendarDef {
    EventGameType Type = {};
    int FirstDay = 0, Hour = 0, Hours = 0;  // from her first midnight
    int Announced = 0;                      // hours
    int AgainAfterDays = 0, FromLevel = 0;
    void Describe(Members& m);
};

class EventCalendar : public Component<EventCalendar, ECSEntity> {
public:
    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void Look();
    std::vector<CalendarDef> calendar_;
};
