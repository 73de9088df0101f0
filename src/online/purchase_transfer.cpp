#include "online/purchase_transfer.h"
#include <algorithm>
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
        // If the game ended before the store had marked this payment as used, the store will report the payment again.
        // It must count as handed out in `to`, too, or the player would get the island twice.
        if (const auto payment = Buyers::Payment(island.PurchaseKey); Holds(Paid(from).ProvidedUids, payment))
            Paid(to).ProvidedUids.push_back(payment);
        const auto is_owed = [&](const auto& one) {
            return PendingIapSaveComponent::ProductOf(one.first) == island.PurchaseKey;
        };
        if (std::ranges::none_of(Paid(to).PendingIaps, is_owed))
            Paid(to).AddPending(island.PurchaseKey, {store_id, {}});
    }
}
// Copies purchases that were handed out after the last upload. They get new payment ids, as this device has recorded
// the old ones as handed out. The new id is the same each time: if the game ends before the given-up save is deleted,
// this runs again, and must not add the purchase twice.
void BringUnsent(const UserProfile& from, const UserProfile& to) {
    for (auto payment : Paid(from).UnsentIaps) {
        if (payment.HasUid()) payment.Uid += '+';
        Paid(to).AddPending(IapCollection::GetIdByStoreId(payment.StoreId), payment);
    }
}
bool Bring(std::shared_ptr<IProfileDataMapper> data, const UserProfile& to, bool is_at_server) {
    const auto from = ProfileSlots::Load(std::move(data));
    if (from.error) return false;
    const auto before = Paid(to).PendingIaps;
    const auto& player = *from.manager->CurrentProfile();
    for (const auto& [key, payment] : Paid(player).PendingIaps)
        Paid(to).AddPending(PendingIapSaveComponent::ProductOf(key), payment);
    BringSmallIslands(player, to);
    if (!is_at_server) BringUnsent(player, to);
    return Paid(to).PendingIaps != before;
}
}  // namespace

bool PurchaseTransfer::CopyPurchases(std::string_view slot, const UserProfile& to) {
    return Bring(ProfileSlots::GetDataMapper(slot), to, false);
}
void PurchaseTransfer::CopyServersPurchases(const std::string& bson, const UserProfile& to) {
    Bring(std::make_shared<BsonStringDataMapper>(bson), to, true);
}
bool PurchaseTransfer::HasPendingPurchases(std::string_view slot) {
    return !Paid(*ProfileSlots::Load(ProfileSlots::GetDataMapper(slot)).manager->CurrentProfile()).PendingIaps.empty();
}
void PurchaseTransfer::ClearPendingPurchases(std::string_view slot) {
    const auto there = ProfileSlots::Load(ProfileSlots::GetDataMapper(slot));
    auto& owed = Paid(*there.manager->CurrentProfile()).PendingIaps;
    if (there.error || owed.empty()) return;
    owed.clear();
    (void)there.manager->SaveNow();  // If this fails, IapManager still hands out each payment only once.
}
