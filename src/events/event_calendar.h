// Schedules events in games without a server, from the calendar in content/events.tsv. Its days count from the day on
// which the player first opened the game. An event keeps its times and its id when the player travels to another time
// zone, or when the date on the device is wrong.
// Add this component to the board logic before EventGamesLogicComponent, which connects to the schedule when it is
// added.
#pragma once
#include "core/entity.h"
#include "core/event_games.h"

struct CalendarDef {
    EventGameType Type = {};
    // First start: `FirstDay` days and `Hour` hours after the beginning of the player's first day, in local time.
    // `Hours`: duration.
    int FirstDay = 0, Hour = 0, Hours = 0;
    int Announced = 0;  // Length of the announcement, in hours.
    int AgainAfterDays = 0, FromLevel = 0;
    void Describe(Members& m);
};

class EventCalendar : public Component<EventCalendar, ECSEntity> {
public:
    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void UpdateSchedule();
    std::vector<CalendarDef> calendar_;
};
