#include "online/island_change.h"
#include "board/whole_save.h"
#include "monetization/pending_iaps.h"
#include "profile/profile_slots.h"

namespace {
PendingIapSaveComponent& Paid(const UserProfile& by) { return *by.GetComponent<PendingIapSaveComponent>(); }
}  // namespace

std::string IslandChange::SavePlayed() {
    WholeSave::Finish();
    const auto played = ProfileService::Current();
    const std::string wrong = played ? played->SaveNow() : "";
    return wrong == "readonly" ? "" : wrong;
}

void IslandChange::BringPaid(std::string_view slot, const UserProfile& to) {
    BringPaid(ProfileSlots::GetDataMapper(slot), to);
}
void IslandChange::BringPaid(std::shared_ptr<IProfileDataMapper> data, const UserProfile& to) {
    const auto from = ProfileSlots::Load(std::move(data));
    if (from.error) return;
    for (const auto& [key, payment] : Paid(*from.manager->CurrentProfile()).PendingIaps)
        Paid(to).Owe(PendingIapSaveComponent::ProductOf(key), payment);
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
