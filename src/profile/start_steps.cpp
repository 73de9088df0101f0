#include "profile/start_steps.h"
#include "core/localization.h"
#include "core/login.h"
#include "engine/system/codecs.h"
#include "engine/system/preferences.h"
#include "profile/base_information.h"
#include "profile/profile_slots.h"
#include "ui/message.h"

void OwnDeviceInitComponent::Execute() {
    if (Preferences::HasForeignSecrets()) {
        ProfileSlots::PartFromOtherDevice();
        Preferences::ForgetForeignSecrets();
        Preferences::Flush();
    }
    Complete();
}

void ProfileInitComponent::Execute() {
    // At the start only: whom the device forgets while she plays goes on with her island.
    if (!ProfileService::Current() && !LoginService::IsAnybodyIn() &&
        !ProfileSlots::IsMakersSlot(ProfileSlots::ActiveSlotId()))
        ProfileSlots::SetActiveSlotId(ProfileSlots::DEFAULT_SLOT_ID);
    const bool guest = ProfileSlots::ActiveSlotId() == ProfileSlots::DEFAULT_SLOT_ID;
    const auto slot = ProfileSlots::GetDataMapper(ProfileSlots::ActiveSlotId());
    auto loaded = ProfileSlots::Load(slot);
    if (loaded.dataExists && loaded.error) {
        if (loaded.IsNewer()) {
            ProfileService::SetManager(loaded.manager);
            LogBook::Error("The save is of a newer game: " + loaded.error->ToString());
            const auto text = [](const std::string& part) {
                return LocalizationService::Get("common.message.newer.save." + part, part);
            };
            Message{.Title = text("title"), .Text = text("message"), .ProhibitClose = true}.Show();
            return;
        }
        if (auto left = ProfileSlots::LoadWhatIsLeft(slot)) {
            loaded.manager = std::move(left);
            slot->CopyAsideFirst();
        } else if (const auto aside = slot->SetAside()) (loaded = ProfileSlots::Load(slot)).manager->SetBeganAnew();
        else LogBook::Error("Nothing of this game will be saved: " + aside.error());
        // The server takes it for another device's then, and the player is asked which of the two she keeps.
        if (!guest) loaded.manager->CurrentProfile()->ClientID = Codecs::NewGuid();
    }
    if (const auto snapshots = ProfileSnapshotService::Current(); snapshots && loaded.old)
        snapshots->UploadSnapshot(std::move(loaded.old->bson), loaded.manager->CurrentProfile()->ClientID,
                                  loaded.old->Version, loaded.old->SystemVersion);
    const bool stands_in = loaded.IsDamaged() || slot->HasSetAside();
    if (guest && stands_in) loaded.manager->SetKeepFromCloud();  // a guest's copy is replaced unasked
    ProfileService::SetManager(loaded.manager);
    if (!field_.empty() && field_ != loaded.manager->CurrentProfile()->NextFieldName())
        loaded.manager->ToggleField(field_);
    MatchesCounterService::SetManager(loaded.manager->CurrentProfile()->BaseInformation()->MatchesCounter);
    Complete();
}
