// The game on a certain day of its calendar of events.
//     DeviceClock::Hold(kNoon);
//     OpenGame();
//     ComeToDay(3);                             // the first rush
//     auto rush = EventOf(EventGroup::Middle);
#pragma once
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "economy/currency_helper.h"
#include "events/event_calendar.h"
#include "events/event_manager.h"
#include "events/event_save.h"
#include "events/workshop.h"
#include "events/workshop_save.h"
#include "profile/base_information.h"
#include "profile/saved_part.h"

inline const DateTime kNoon = DateTime::Of(2026, 5, 1, 12);

// The game is open, and was played for the first time so many days ago.
inline void ComeToDay(int day) {
    const auto first = DateTimeExtension::GetCurrentTime() - TimeSpan::Of(86400.0 * day);
    Saved<BaseInformationSaveComponent>()->CreationTimestamp = first.Unix();
    Saved<EventGameSaveComponent>()->CalendarStart = 0;
    const auto calendar = BoardService::Current()->FirstBoard()->BoardLogic()->GetComponent<EventCalendar>();
    calendar->GetComponent<TimerComponent>()->Complete();  // it looks now
}
inline Handle<EventGame> EventOf(EventGroup group) { return EventGamesLogicComponent::Current()->Active(group); }

// The workshop that stands there makes that piece, for lamplight and one simple piece.
inline void LetWorkshopMake(int piece, int lamplight) {
    FirstBoard()->UnRegisterComponent(*Workshop::Current());
    const auto save = Saved<EventGameWorkshopSaveComponent>();
    save->State = save->Time = 0;
    save->Def =
        std::to_string(piece) + ",0,600," + std::to_string(lamplight) + "," + std::to_string(PieceType::A2) + ",1,";
    Workshop::Open();
}

// So much of a currency, and everybody hears of it.
inline void Own(std::string_view currency, int amount) {
    const int more = amount - CurrencyHelper::Balance(currency);
    if (more > 0) PurseService::Current()->Book({std::string(currency), more});
    if (more < 0) CurrencyHelper::Spend({std::string(currency), -more});
}
