// The game on a certain day of its calendar of events.
//     DeviceClock::Hold(kNoon);
//     OpenGame();
//     ComeToDay(3);                             // the first rush
//     auto rush = EventOf(EventGroup::Middle);
#pragma once
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "economy/currency_helper.h"
#include "events/event_calendar.h"
#include "events/event_manager.h"
#include "profile/base_information.h"
#include "profile/saved_part.h"

inline const DateTime kNoon = DateTime::Of(2026, 5, 1, 12);

// The game is open, and was played for the first time so many days ago.
inline void ComeToDay(int day) {
    const auto first = DateTimeExtension::GetCurrentTime() - TimeSpan::Of(86400.0 * day);
    Saved<BaseInformationSaveComponent>()->CreationTimestamp = first.Unix();
    const auto calendar = BoardService::Current()->FirstBoard()->BoardLogic()->GetComponent<EventCalendar>();
    calendar->GetComponent<TimerComponent>()->Complete();  // it looks now
}
inline Handle<EventGame> EventOf(EventGroup group) { return EventGamesLogicComponent::Current()->Active(group); }

// So much of a currency, and everybody hears of it.
inline void Own(std::string_view currency, int amount) {
    const int more = amount - CurrencyHelper::Balance(currency);
    if (more > 0) PurseService::Current()->Book({std::string(currency), more});
    if (more < 0) CurrencyHelper::Spend({std::string(currency), -more});
}
