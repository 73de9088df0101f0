#include "profile/start_steps.h"
#include "core/localization.h"
#include "profile/base_information.h"
#include "profile/profile_slots.h"
#include "ui/message.h"

void ProfileInitComponent::Execute() {
    if (ProfileSlots::ActiveSlotId() != ProfileSlots::DEFAULT_SLOT_ID)  // nobody is signed in
        ProfileSlots::SetActiveSlotId(ProfileSlots::DEFAULT_SLOT_ID);
    const auto slot = ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID);
    auto loaded = ProfileSlots::Load(slot);
    if (loaded.dataExists && loaded.error) {
        if (loaded.error->ErrorCode == ProfileError::Code::ClientUpdateRequired) {
            ProfileService::SetManager(loaded.manager);
            const auto text = SyncProfileErrorsParser::GetLocalizedMessage(*loaded.error);
            LogBook::Error(text);
            Message{
                .Title = LocalizationService::Get("common.message.message", ""), .Text = text, .ProhibitClose = true}
                .Show();
            return;
        }
        auto left = ProfileSlots::LoadWhatIsLeft(slot);
        const auto aside = left ? slot->CopyAside() : slot->SetAside();
        if (!aside) LogBook::Error("Nothing of this game will be saved: " + aside.error());
        else if (left) loaded.manager = std::move(left);
        else loaded = ProfileSlots::Load(slot);
    }
    if (slot->HasSetAside()) loaded.manager->SetKeepFromCloud();
    ProfileService::SetManager(loaded.manager);
    if (!field_.empty() && field_ != loaded.manager->CurrentProfile()->CurrentFieldName())
        loaded.manager->ToggleField(field_);
    MatchesCounterService::SetManager(loaded.manager->CurrentProfile()->BaseInformation()->MatchesCounter);
    Complete();
}
