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
        ProfileSlots::RenewCopiedIds();
        Preferences::ForgetForeignSecrets();
        Preferences::Flush();
    }
    Complete();
}

void ProfileInitComponent::Execute() {
    // At the start of the game, players who aren't signed in get the guest's save. Later loads don't change the slot:
    // if the device signs the player out during play, they keep their save.
    if (!ProfileService::Current() && !LoginService::IsLoggedIn() &&
        !ProfileSlots::IsDeveloperSlot(ProfileSlots::ActiveSlotId()))
        ProfileSlots::SetActiveSlotId(ProfileSlots::DEFAULT_SLOT_ID);
    const bool guest = ProfileSlots::ActiveSlotId() == ProfileSlots::DEFAULT_SLOT_ID;
    const auto slot = ProfileSlots::GetDataMapper(ProfileSlots::ActiveSlotId());
    auto loaded = ProfileSlots::Load(slot);
    if (loaded.dataExists && loaded.error) {
        if (loaded.IsNewer()) {
            ProfileService::SetManager(loaded.manager);
            LogBook::Error("The save needs a newer version of the game: " + loaded.error->ToString());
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
        else LogBook::Error("The game won't be saved, as the damaged save can't be moved away: " + aside.error());
        // With a new id, the server treats this save like that of another device, and the player is asked which one to
        // keep.
        if (!guest) loaded.manager->CurrentProfile()->ClientID = Codecs::NewGuid();
    }
    if (const auto snapshots = ProfileSnapshotService::Current(); snapshots && loaded.old)
        snapshots->UploadSnapshot(std::move(loaded.old->bson), loaded.manager->CurrentProfile()->ClientID,
                                  loaded.old->Version, loaded.old->SystemVersion);
    const bool replaces_damaged = loaded.IsDamaged() || slot->HasSetAside();
    // Don't upload a guest's save that replaces a damaged one: the server would overwrite its own copy, which may be
    // better, without asking the player.
    if (guest && replaces_damaged) loaded.manager->SetKeepFromCloud();
    ProfileService::SetManager(loaded.manager);
    if (!field_.empty() && field_ != loaded.manager->CurrentProfile()->NextFieldName())
        loaded.manager->ToggleField(field_);
    MatchesCounterService::SetManager(loaded.manager->CurrentProfile()->BaseInformation()->MatchesCounter);
    Complete();
}
