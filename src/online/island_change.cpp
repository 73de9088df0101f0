#include "online/island_change.h"
#include <algorithm>
#include "board/whole_save.h"
#include "engine/base/holds.h"
#include "fields/islands_data_manager.h"
#include "monetization/buyers.h"
#include "monetization/iap_collection.h"
#include "monetization/pending_iaps.h"
#include "profile/base_information.h"
#include "profile/field_names.h"
#include "profile/profile_slots.h"

namespace {
PendingIapSaveComponent& Paid(const UserProfile& by) { return *by.GetComponent<PendingIapSaveComponent>(); }

bool HasBought(const UserProfile& player, const std::string& store_id) {
    return Holds(player.BaseInformation()->IapsList, BaseInformationSaveComponent::CutStoreId(store_id));
}
void BringSmallIslands(const UserProfile& from, const UserProfile& to) {
    for (const auto& island : IslandsDataManager::Beside(GameFieldNames::MAIN_FIELD_NAME)) {
        const auto store_id = IapCollection::GetStoreId(island.PurchaseKey);
        if (store_id.empty() || !HasBought(from, store_id) || HasBought(to, store_id)) continue;
        // The store may tell of this payment once more, if the game ended before it could forget it.
        if (const auto payment = Buyers::Payment(island.PurchaseKey); Holds(Paid(from).ProvidedUids, payment))
            Paid(to).ProvidedUids.push_back(payment);
        const auto is_owed = [&](const auto& one) {
            return PendingIapSaveComponent::ProductOf(one.first) == island.PurchaseKey;
        };
        if (std::ranges::none_of(Paid(to).PendingIaps, is_owed)) Paid(to).Owe(island.PurchaseKey, {store_id, {}});
    }
}
// The device knows their numbers as handed out, so they get others: the same each time, since the game may end before
// the island that she gives up is gone.
void BringUnsent(const UserProfile& from, const UserProfile& to) {
    for (auto payment : Paid(from).UnsentIaps) {
        if (payment.Uid != PendingIap().Uid) payment.Uid += '+';
        Paid(to).Owe(IapCollection::GetIdByStoreId(payment.StoreId), payment);
    }
}
bool Bring(std::shared_ptr<IProfileDataMapper> data, const UserProfile& to, bool is_at_server) {
    const auto from = ProfileSlots::Load(std::move(data));
    if (from.error) return false;
    const auto before = Paid(to).PendingIaps;
    const auto& player = *from.manager->CurrentProfile();
    for (const auto& [key, payment] : Paid(player).PendingIaps)
        Paid(to).Owe(PendingIapSaveComponent::ProductOf(key), payment);
    BringSmallIslands(player, to);
    if (!is_at_server) BringUnsent(player, to);
    return Paid(to).PendingIaps != before;
}
}  // namespace

Done IslandChange::SavePlayed() {
    WholeSave::Finish();
    const auto played = ProfileService::Current();
    return played && !played->ReadOnly() ? played->SaveNow() : Done();
}

bool IslandChange::BringPaid(std::string_view slot, const UserProfile& to) {
    return Bring(ProfileSlots::GetDataMapper(slot), to, false);
}
bool IslandChange::BringPaid(std::shared_ptr<IProfileDataMapper> copy, const UserProfile& to) {
    return Bring(std::move(copy), to, true);
}
bool IslandChange::IsPaid(std::string_view slot) {
    return !Paid(*ProfileSlots::Load(ProfileSlots::GetDataMapper(slot)).manager->CurrentProfile()).PendingIaps.empty();
}
void IslandChange::ForgetPaid(std::string_view slot) {
    const auto there = ProfileSlots::Load(ProfileSlots::GetDataMapper(slot));
    auto& owed = Paid(*there.manager->CurrentProfile()).PendingIaps;
    if (there.error || owed.empty()) return;
    owed.clear();
    there.manager->SaveNow();
}
