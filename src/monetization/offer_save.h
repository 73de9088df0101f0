// Saved state of offers: the active ones, each purchase, and the last end of each offer.
#pragma once
#include "engine/system/time.h"
#include "profile/saved_part.h"

struct OfferSave {
    std::string Uid;
    // When the offer began (in Active), was bought (in Buy) or ended (in Complete).
    DateTime Time;
    // Only for the kind "friend": the islander's type, and the part of the portrait for which the offer was made.
    std::optional<OrderedMap<std::string, std::string>> Data;
    void Describe(Members& m);
};

struct OfferSaveComponent : SavedPart<OfferSaveComponent> {
    std::vector<OfferSave> Active, Buy, Complete;
    void Describe(Members& m) override { m("Active", Active)("Buy", Buy)("Complete", Complete); }

    static OfferSave* Find(std::vector<OfferSave>& records, std::string_view uid);
    bool IsBought(std::string_view uid) { return Find(Buy, uid) != nullptr; }
    // True if the offer has ended before, or was bought.
    bool IsOver(std::string_view uid) { return Find(Complete, uid) || IsBought(uid); }
    bool IsOverFor(std::string_view uid, double seconds);  // True if the offer ended more than `seconds` ago.
    // Deletes the offer's records that are older than `until`.
    void Forget(std::string_view uid, DateTime until);
};
