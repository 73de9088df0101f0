// What is fixed about each kind of event. Its numbers stand in content/events.tsv, what it changes in event_rule.h.
#pragma once
#include "core/event_games.h"
#include "profile/field_names.h"

enum class EventGroup { Short, Middle, Long, Seasonal, Workshop };  // saved by number. One of each runs at a time

struct EventSettings {
    EventGroup Group = EventGroup::Short;
    std::string_view WindowKey = {};  // in the names of its texts, pictures and fireflies
    std::string_view FieldName = GameFieldNames::MAIN_FIELD_NAME;
    std::string_view TokenName = {}, StepName = {};  // currencies: what it collects, and the steps bought with them
    bool HasIntro = false;                           // it is announced before it begins
    int SeasonChain = 0;                             // the first piece that a season brings
    int SeasonChests = 0;                            // the first of its chests
    std::string_view EndConversation = {};           // that a season closes with

    static const EventSettings& Of(EventGameType type);
    bool IsIsland() const { return Group == EventGroup::Long; }  // of its own, with a day of grace when it is over
    bool IsHere() const;                                         // its island is the one that is played
    bool Excludes(EventGroup other) const;                       // they never run together
};
