// When each offer begins, and what ends it before its time.
#pragma once
#include <optional>
#include <string_view>
#include "engine/system/time.h"

struct OfferDef;
struct OfferSaveComponent;

struct OfferKind {
    bool (*Begins)(const OfferDef& def, OfferSaveComponent& past);  // asked once a second, on its island
    bool (*Ends)(const OfferDef& def) = nullptr;
    void (*OnBegin)(const OfferDef& def, OfferSaveComponent& past) = nullptr;
    void (*OnEnd)(const OfferDef& def, bool is_buy) = nullptr;
    bool BeginsAnew = false;   // asked also while it runs: then its time starts again
    bool IsLookedFor = false;  // it comes in place of what she has just opened
    bool ComesAgain = false;   // it or much the same, some days after she bought or declined it

    static const OfferKind* Of(std::string_view base_uid);  // none: it never begins by itself
};

// An event makes its offer once each time that it comes.
struct OfferEvent {
    static bool IsOver(const OfferDef& def);                  // false also where no event makes it
    static bool IsTimeUp(const OfferDef& def);                // the same, while she may still look at its end
    static std::optional<DateTime> End(const OfferDef& def);  // by which the offer must be gone
    static DateTime Begin(const OfferDef& def);               // what is older belongs to an earlier one
};
