#include "monetization/buyers.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "engine/system/preferences.h"
#include "monetization/iap_collection.h"
#include "monetization/pending_iaps.h"
#include "profile/profile_slots.h"

namespace {
constexpr auto kKey = "IAP_BUYERS";
using Slots = OrderedMap<std::string, std::string>;  // by product

Slots All() {
    Slots all;
    if (!ParseRecord(Preferences::Text(kKey, "{}"), all)) all.clear();
    return all;
}
void Keep(Slots all) {
    Json json;
    WriteRecord(all, json);
    Preferences::Set(kKey, JsonText::Write(json));
    Preferences::Flush();
}
}  // namespace

void Buyers::Remember(std::string_view product) {
    auto all = All();
    all[std::string(product)] = ProfileSlots::ActiveSlotId();
    Keep(std::move(all));
}
void Buyers::Forget(std::string_view product) {
    auto all = All();
    if (all.erase(std::string(product)) > 0) Keep(std::move(all));
}
void Buyers::Move(std::string_view from, std::string_view to) {
    auto all = All();
    bool moved = false;
    for (auto& [product, slot] : all)
        if (slot == from) {
            slot = to;
            moved = true;
        }
    if (moved) Keep(std::move(all));
}

bool Buyers::KeepForBuyer(std::string_view product) {
    const auto all = All();
    const auto buyer = all.find(product);
    if (buyer == all.end() || buyer->second == ProfileSlots::ActiveSlotId()) return false;
    const auto theirs = ProfileSlots::Load(ProfileSlots::GetDataMapper(buyer->second));
    if (theirs.error) return false;
    const auto save = theirs.manager->CurrentProfile()->GetComponent<PendingIapSaveComponent>();
    if (Holds(save->Provided, product)) return true;
    save->PendingIaps.emplace(product, PendingIap{IapCollection::GetStoreId(product), {}, Codecs::NewGuid()});
    return theirs.manager->SaveNow().empty();
}
