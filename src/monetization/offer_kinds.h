// Rules for each kind of offer: when it begins, and what ends it early.
#pragma once
#include <optional>
#include <string_view>
#include "engine/system/time.h"

struct OfferDef;
struct OfferSaveComponent;

struct OfferKind {
    bool (*Begins)(const OfferDef& def, OfferSaveComponent& past);  // Called once per second, on the offer's island.
    bool (*Ends)(const OfferDef& def) = nullptr;
    void (*OnBegin)(const OfferDef& def, OfferSaveComponent& past) = nullptr;
    void (*OnEnd)(const OfferDef& def, bool is_buy) = nullptr;
    // Begins() is also called while the offer is active. If it returns true, the offer's time starts again.
    bool BeginsAnew = false;
    // True if the offer's window opens at once, in place of the window that the player has just opened.
    bool IsLookedFor = false;
    // True if the same or a similar offer comes again some days after this one was bought or declined.
    bool ComesAgain = false;

    // Null if the offer has no kind: it never begins by itself.
    static const OfferKind* Of(std::string_view base_uid);
};

// For offers that belong to an event. The event makes its offer once each time it runs.
struct OfferEvent {
    // True if the offer's event is gone. False if the offer belongs to no event.
    static bool IsOver(const OfferDef& def);
    // Like IsOver, but also true while the player can still see the result of the event.
    static bool IsTimeUp(const OfferDef& def);
    // When the offer must end: an hour before its event ends. Empty if no event is active.
    static std::optional<DateTime> End(const OfferDef& def);
    // The start of the event for this player. Older records of the offer belong to an earlier run of the event.
    // DateTime::Max() if the event isn't active, DateTime::Min() if the offer belongs to no event.
    static DateTime Begin(const OfferDef& def);
};
