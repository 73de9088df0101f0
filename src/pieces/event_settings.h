// The fixed settings of each event, from [events] in content/events.tsv; a download can't change them. The event's
// stages and rewards are in events/event_definitions.h, its effects on the game in events/event_rule.h.
#pragma once
#include "core/event_games.h"
#include "core/record.h"

// Saves use these numbers. Only one event of each group runs at a time.
enum class EventGroup { Short, Middle, Long, Seasonal, Workshop };

struct EventSettings {
    // `Like`: the event whose rule, texts, pictures and fireflies this one uses. The same as `Type` for most events.
    EventGameType Type = {}, Like = {};
    EventGroup Group = EventGroup::Short;
    std::string FieldName;
    bool HasIntro = false;        // True if players are told about the event some time before it begins.
    int Chain = -1;               // First piece of the event's own chain. Only islands and seasons have one.
    int Chests = -1;              // First piece of a season's own chain of chests.
    std::string EndConversation;  // Key of the conversation that ends a season.
    std::string ReportedAs;       // Name in analytics, except for stages: see EventGame::AnalyticKey().
    std::string WindowKey;        // Part of the names of the event's texts and pictures.
    // Names of the currencies that count the player's tokens and reached stages. Empty if the event has neither.
    std::string_view TokenName = {}, StepName = {};
    void Describe(Members& m);

    static const EventSettings& Of(EventGameType type);
    // Returns the event that runs on the island with this name. Null for the main island.
    static const EventSettings* OfField(std::string_view name);
    // True if the event runs on an island of its own. All other events run on the main island.
    bool IsIsland() const { return Group == EventGroup::Long; }
    bool IsHere() const;                    // True if the player is on the island where the event runs.
    bool Excludes(EventGroup other) const;  // True if events of the group `other` never run at the same time.
};
