// Compensations: rewards for players who have lost something through an update. A compensation stays in the profile
// until the player collects it.
#pragma once
#include "core/currency_pair.h"
#include "profile/saved_part.h"

struct Compensation {
    static constexpr auto kWindow = "CompensationWindow";
    static constexpr bool kQueued = true;
    std::string Uid;  // Empty: for pieces that an update has replaced.
    std::vector<CurrencyPair> Rewards;
    std::string Serialize() const;  // For example "MonumentMigration;Crystals:170;".
    bool Deserialize(std::string_view text);
};

struct CompensationsComponent : SavedPart<CompensationsComponent> {
    std::vector<Compensation> Owed;
    void Offer() const;  // Shows a window for each compensation, at a calm moment.
    // Call when the player collects a compensation. Removes it and returns its rewards, which the caller must grant.
    // Empty if the player has collected it before.
    std::vector<CurrencyPair> Claim(std::string_view uid);
    void Describe(Members& m) override { m("CompensationDefs", Owed); }
};
