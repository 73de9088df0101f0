// What the player's profile knows of purchases for real money: those that she paid for and hasn't got yet, and those
// that she got while the store may still tell of them.
#pragma once
#include "profile/saved_part.h"

struct PendingIap {
    std::string StoreId;
    std::optional<std::string> Receipt;
    std::string Uid = "00000000-0000-0000-0000-000000000000";  // one for each purchase; zeros: it has none
    void Describe(Members& m) { m("StoreId", StoreId)("Receipt", Receipt)("Uid", Uid); }
};

struct PendingIapSaveComponent : SavedPart<PendingIapSaveComponent> {
    OrderedMap<std::string, PendingIap> PendingIaps;  // by the ids of the catalogue
    std::vector<std::string> Provided;                // until the store has forgotten them, or sells them again
    std::vector<std::string> ProvidedUids;            // all that this island got
    void Describe(Members& m) override {
        m("PendingIaps", PendingIaps)("Provided", Provided)("ProvidedUids", ProvidedUids);
    }
};
