// What the player's profile knows of purchases for real money: those that she paid for and hasn't got yet, and the
// numbers of those that she got. Both go wherever the island goes, as each payment has a number of its own.
#pragma once
#include "profile/saved_part.h"

struct PendingIap {
    std::string StoreId;
    std::optional<std::string> Receipt;
    std::string Uid = "00000000-0000-0000-0000-000000000000";  // one for each purchase; zeros: it has none
    void Describe(Members& m) { m("StoreId", StoreId)("Receipt", Receipt)("Uid", Uid); }
    bool operator==(const PendingIap&) const = default;
};

struct PendingIapSaveComponent : SavedPart<PendingIapSaveComponent> {
    OrderedMap<std::string, PendingIap> PendingIaps;  // by the ids of the catalogue, see ProductOf
    std::vector<std::string> ProvidedUids;            // all that this island got
    // Those of them that came since the server took this island last. Perhaps it holds another one by now, and has yet
    // to say so.
    std::vector<PendingIap> UnsentIaps;
    void Describe(Members& m) override {
        m("PendingIaps", PendingIaps)("ProvidedUids", ProvidedUids)("UnsentIaps", UnsentIaps);
    }

    // Unless it is known here. Another payment for the same, made on another device, stands beside it as "iap1+".
    void Owe(std::string_view product, const PendingIap& payment);
    static std::string_view ProductOf(std::string_view key) { return key.substr(0, key.find('+')); }
    // Its number has a '+' for each island that she gave up with it. No island gets it twice.
    static std::string_view PaymentOf(std::string_view uid) { return uid.substr(0, uid.find('+')); }
};
