// Saved state of purchases for real money: pending purchases, which are paid for but not handed out yet, and the
// payment ids of all purchases that were handed out. Both stay valid if the save moves to another device or account, as
// payment ids are unique everywhere.
#pragma once
#include "profile/saved_part.h"

struct PendingIap {
    std::string StoreId;
    std::optional<std::string> Receipt;
    static constexpr std::string_view kNoUid = "00000000-0000-0000-0000-000000000000";
    std::string Uid{kNoUid};  // Payment id, unique for each purchase.
    bool HasUid() const { return Uid != kNoUid; }
    void Describe(Members& m) { m("StoreId", StoreId)("Receipt", Receipt)("Uid", Uid); }
    bool operator==(const PendingIap&) const = default;
};

struct PendingIapSaveComponent : SavedPart<PendingIapSaveComponent> {
    OrderedMap<std::string, PendingIap> PendingIaps;  // By product id, sometimes with a '+': see AddPending().
    std::vector<std::string> ProvidedUids;            // Payment ids of all purchases that were handed out.
    // Purchases that were handed out since the last upload of this save. If the player chooses the server's save
    // instead, they get these purchases again there.
    std::vector<PendingIap> UnsentIaps;
    void Describe(Members& m) override {
        m("PendingIaps", PendingIaps)("ProvidedUids", ProvidedUids)("UnsentIaps", UnsentIaps);
    }

    // Adds a pending purchase, unless this payment is already pending or was handed out. If another payment for the
    // same product is pending, the new one gets a key with a '+', such as "iap1+".
    void AddPending(std::string_view product, const PendingIap& payment);
    static std::string_view ProductOf(std::string_view key) { return key.substr(0, key.find('+')); }
    // Returns the payment id without the '+' signs at its end. If the player gives up a save, purchases that weren't
    // uploaded are handed out again in the other save, with one '+' more. The part before it stays the same, so no save
    // gets a payment twice.
    static std::string_view PaymentOf(std::string_view uid) { return uid.substr(0, uid.find('+')); }
};
