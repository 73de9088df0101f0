// Brings a test to any day of the event calendar, and sets up the workshop and balances. Events need a player of level
// 8 or higher.
//     DeviceClock::Hold(kNoon);
//     OpenGame();
//     SetBalance("Level", 18);
//     ComeToDay(3);                             // The first rush begins.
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

// Changes the day of the player's first start to `day` days ago, and starts the events of that day. Call after
// OpenGame().
inline void ComeToDay(int day) {
    const auto first = DateTimeExtension::GetCurrentTime() - TimeSpan::Of(86400.0 * day);
    Saved<BaseInformationSaveComponent>()->CreationTimestamp = first.Unix();
    Saved<EventGameSaveComponent>()->CalendarStart = 0;
    const auto calendar = BoardService::Current()->FirstBoard()->BoardLogic()->GetComponent<EventCalendar>();
    calendar->GetComponent<TimerComponent>()->Complete();  // The calendar updates the schedule now.
}
inline Handle<EventGame> EventOf(EventGroup group) { return EventGamesLogicComponent::Current()->Active(group); }

// Replaces the workshop by one whose order makes `piece` from lamplight and one A2 piece.
inline void LetWorkshopMake(int piece, int lamplight) {
    FirstBoard()->UnRegisterComponent(*Workshop::Current());
    const auto save = Saved<EventGameWorkshopSaveComponent>();
    save->State = save->Time = 0;
    save->Def =
        std::to_string(piece) + ",0,600," + std::to_string(lamplight) + "," + std::to_string(PieceType::A2) + ",1,";
    Workshop::Open();
}

// Sets the player's balance by a grant or a payment, so that listeners are notified.
inline void SetBalance(std::string_view currency, int amount) {
    const int more = amount - CurrencyHelper::Balance(currency);
    if (more > 0) PurseService::Current()->MakeDeal({std::string(currency), more});
    if (more < 0) CurrencyHelper::Spend({std::string(currency), -more});
}
