// What the player is owed because an update took something away. It waits in the profile until she has taken it.
#pragma once
#include "core/currency_pair.h"
#include "profile/saved_part.h"

struct Compensation {
    static constexpr auto kWindow = "CompensationWindow";
    static constexpr bool kWaits = true;
    std::string Uid;  // none: for pieces that were replaced by others
    std::vector<CurrencyPair> Rewards;
    std::string Serialize() const;  // "MonumentMigration;Crystals:170;"
    bool Deserialize(std::string_view text);
};

struct CompensationsComponent : SavedPart<CompensationsComponent> {
    std::vector<Compensation> Owed;
    void Offer() const;  // each in a window of its own, at a calm moment
    // Once she has pressed the button: what it holds is hers. Nothing for one that was taken before.
    std::vector<CurrencyPair> Claim(std::string_view uid);
    void Describe(Members& m) override { m("CompensationDefs", Owed); }
};
