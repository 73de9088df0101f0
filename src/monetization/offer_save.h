// What the profile keeps of offers: those that run, each purchase, and the last end of each.
#pragma once
#include "engine/system/time.h"
#include "profile/saved_part.h"

struct OfferSave {
    std::string Uid;
    DateTime Time;                                             // at which it began, was bought or ended
    std::optional<OrderedMap<std::string, std::string>> Data;  // of islanders: the part of the portrait it came for
    void Describe(Members& m);
};

struct OfferSaveComponent : SavedPart<OfferSaveComponent> {
    std::vector<OfferSave> Active, Buy, Complete;
    void Describe(Members& m) override { m("Active", Active)("Buy", Buy)("Complete", Complete); }

    static OfferSave* Find(std::vector<OfferSave>& records, std::string_view uid);
    bool IsBought(std::string_view uid) { return Find(Buy, uid) != nullptr; }
    bool IsOver(std::string_view uid) { return Find(Complete, uid) || IsBought(uid); }  // it was there before
    bool IsOverFor(std::string_view uid, double seconds);                               // false for one that never was
    void Forget(std::string_view uid, DateTime until);
};
