#include "monetization/buyers.h"
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "engine/system/preferences.h"
#include "monetization/iap_collection.h"
#include "monetization/pending_iaps.h"
#include "profile/profile_slots.h"

namespace {
constexpr auto kKey = "IAP_BUYERS";
struct Purchase {
    std::string Slot, Payment;
    bool IsAwaited = false;  // True if the store hasn't reported a result yet.
    void Describe(Members& m) { m("Slot", Slot)("Payment", Payment)("IsAwaited", IsAwaited); }
};
using Purchases = OrderedMap<std::string, Purchase>;  // By product id.

Purchases All() {
    Purchases all;
    if (!ParseRecord(Preferences::Text(kKey, "{}"), all)) all.clear();
    return all;
}
void Write(Purchases& all) {
    Json json;
    WriteRecord(all, json);
    Preferences::Set(kKey, JsonText::Write(json));
}
}  // namespace

void Buyers::Remember(std::string_view product) {
    auto all = All();
    all[std::string(product)] = {ProfileSlots::ActiveSlotId(), Codecs::NewGuid(), true};
    Write(all);
    Preferences::Flush();
}
std::string Buyers::Payment(std::string_view product) {
    const auto all = All();
    const auto found = all.find(product);
    return found == all.end() ? "" : found->second.Payment;
}
std::string Buyers::RecordReport(std::string_view product) {
    auto all = All();
    auto& purchase = all[std::string(product)];
    if (purchase.Payment.empty()) purchase = {ProfileSlots::ActiveSlotId(), Codecs::NewGuid()};
    purchase.IsAwaited = false;
    Write(all);
    Preferences::Flush();
    return purchase.Payment;
}
bool Buyers::IsAwaited(std::string_view product) {
    const auto all = All();
    const auto found = all.find(product);
    return found != all.end() && found->second.IsAwaited;
}
void Buyers::RecordFailure(std::string_view product) {
    auto all = All();
    const auto found = all.find(product);
    if (found == all.end() || !std::exchange(found->second.IsAwaited, false)) return;
    Write(all);
    Preferences::Flush();
}
bool Buyers::Forget(std::string_view product) {
    auto all = All();
    const auto found = all.find(product);
    if (found == all.end()) return true;
    if (found->second.IsAwaited) return false;
    all.erase(found);
    Write(all);
    Preferences::Flush();
    return true;
}
void Buyers::Move(std::string_view from, std::string_view to) {
    auto all = All();
    bool moved = false;
    for (auto& [product, purchase] : all)
        if (purchase.Slot == from) {
            purchase.Slot = to;
            moved = true;
        }
    if (moved) Write(all);
}

std::optional<Done> Buyers::KeepForBuyer(std::string_view product) {
    const auto all = All();
    const auto found = all.find(product);
    if (found == all.end() || found->second.Slot == ProfileSlots::ActiveSlotId()) return {};
    const auto theirs = ProfileSlots::Load(ProfileSlots::GetDataMapper(found->second.Slot));
    if (theirs.error) return {};
    theirs.manager->CurrentProfile()->GetComponent<PendingIapSaveComponent>()->AddPending(
        product, {IapCollection::GetStoreId(product), {}, found->second.Payment});
    return theirs.manager->SaveNow();
}
