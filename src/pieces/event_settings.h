// What is fixed about each event, from [events] of content/events.tsv; no download changes it. Its numbers stand there,
// too, and what it changes is a rule (events/event_rule.h).
#pragma once
#include "core/event_games.h"
#include "core/record.h"

enum class EventGroup { Short, Middle, Long, Seasonal, Workshop };  // saved by number. One of each runs at a time

struct EventSettings {
    EventGameType Type = {}, Like = {};  // the latter's rule, texts, pictures and fireflies are also its own
    EventGroup Group = EventGroup::Short;
    std::string FieldName;
    bool HasIntro = false;                           // it is announced before it begins
    int Chain = -1;                                  // the first piece that an island or a season brings
    int Chests = -1;                                 // the first of a season's chests
    std::string EndConversation;                     // that a season closes with
    std::string ReportedAs;                          // while it runs; its stages are by its name
    std::string WindowKey;                           // in the names of its texts and pictures
    std::string_view TokenName = {}, StepName = {};  // currencies: what it collects, and the steps bought with them
    void Describe(Members& m);

    static const EventSettings& Of(EventGameType type);
    static const EventSettings* OfField(std::string_view name);  // whose own island it is; none at home
    bool IsIsland() const { return Group == EventGroup::Long; }  // of its own, with a day of grace when it is over
    bool IsHere() const;                                         // its island is the one that is played
    bool Excludes(EventGroup other) const;                       // they never run together
};
