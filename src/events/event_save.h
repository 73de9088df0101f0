// The saved data of events.
#pragma once
#include "events/event_game.h"
#include "profile/air_ships.h"

struct EventGameSaveItem {  // Saved as text: "17;5;3;100;400;200;null;1:0,0:0,;40;1;0;150;70;0".
    int Id = 0;
    EventGameType Type = {};
    EventGameState State = {};
    // In Unix seconds.
    std::int64_t StartTime = 0, EndTime = 0, IntroTime = 0, LastChanceTime = 0, PlayerStartTime = 0;
    // See EventGame. `SecondsHad` is a duration. `AheadSince` is in Unix seconds; 0 if EventGame::IsAhead() is false.
    std::int64_t SecondsHad = 0, AheadSince = 0;
    struct Claimed {
        bool Normal, Premium;
    };
    std::vector<Claimed> Steps;
    int Progress = 0;
    bool IsShowed = false;
    // When the player's last day on the island began, in Unix seconds. 0 if it hasn't begun. A saved time before
    // EndTime comes from a wrong date on the device: EndTime is used instead.
    std::int64_t LastChanceSince() const { return LastChanceTime > 0 ? std::max(LastChanceTime, EndTime) : 0; }
    std::string Serialize() const;
    bool Deserialize(std::string_view text);
};

struct EndedEventGameDef {  // Saved as text: "12;2;900".
    int Id = 0;
    EventGroup Group = {};
    // When the event ended, in Unix seconds.
    std::int64_t Timestamp = 0;
    std::string Serialize() const;
    bool Deserialize(std::string_view text);
};

struct EventGameSaveComponent : SavedPart<EventGameSaveComponent> {
    std::vector<EventGameSaveItem> EventGames;
    std::vector<EndedEventGameDef> EndedGames;

    // Earned pieces that wait until the player is on the main island, such as gifts collected on an event's island.
    std::optional<AirShipSaveItem> EventGameReward;
    void AddReward(const CurrencyPair& pieces);

    std::int64_t CalendarStart = 0;  // Start of the event calendar, in Unix seconds. 0: not set yet.

    void Describe(Members& m) override;
    void Collect() override;
};
