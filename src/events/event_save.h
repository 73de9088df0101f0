// What the profile keeps of events.
#pragma once
#include "events/event_game.h"
#include "profile/air_ships.h"

struct EventGameSaveItem {  // one text: "17;5;3;100;400;200;null;1:0,0:0,;40;1;0;150;70;0"
    int Id = 0;
    EventGameType Type = {};
    EventGameState State = {};
    std::int64_t StartTime = 0, EndTime = 0, IntroTime = 0, LastChanceTime = 0, PlayerStartTime = 0;  // Unix seconds
    std::int64_t HadFor = 0, AheadSince = 0;
    struct Claimed {
        bool Normal, Premium;
    };
    std::vector<Claimed> Steps;
    int Progress = 0;
    bool IsShowed = false;
    // 0: it doesn't run. One that began before the end was written under a wrong date.
    std::int64_t LastChanceSince() const { return LastChanceTime > 0 ? std::max(LastChanceTime, EndTime) : 0; }
    std::string Serialize() const;
    bool Deserialize(std::string_view text);
};

struct EndedEventGameDef {  // "12;2;900"
    int Id = 0;
    EventGroup Group = {};
    std::int64_t Timestamp = 0;
    std::string Serialize() const;
    bool Deserialize(std::string_view text);
};

struct EventGameSaveComponent : SavedPart<EventGameSaveComponent> {
    std::vector<EventGameSaveItem> EventGames;
    std::vector<EndedEventGameDef> EndedGames;

    // Pieces that were earned on an event's island for home. They wait until the player is there.
    std::optional<AirShipSaveItem> EventGameReward;
    void AddReward(const CurrencyPair& pieces);

    std::int64_t CalendarStart = 0;  // Unix seconds, from which the game's own calendar counts; 0: not known yet

    void Describe(Members& m) override;
    void Collect() override;
};
