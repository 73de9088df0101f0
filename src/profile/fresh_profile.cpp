#include "profile/fresh_profile.h"
#include <initializer_list>
#include "core/currency.h"
#include "engine/system/codecs.h"
#include "profile/user_purchases.h"

namespace {
using Names = std::initializer_list<std::string_view>;

void AddMissing(ECSEntity& to, const Names& names) {
    for (const auto name : names)
        to.RegisterComponent(std::dynamic_pointer_cast<IECSComponent>(RecordKinds::New(name)));
}

template <class Field>
void AddField(UserProfile& profile, const Names& parts) {
    if (const auto saved = profile.GetComponent<Field>()) return AddMissing(*saved, parts);
    auto field = New<Field>();
    AddMissing(*field, parts);
    profile.RegisterComponent(field);
}
}  // namespace

void DefaultProfileBuilder::SetupComponents(UserProfile& profile) {
    if (profile.ClientID.empty()) profile.ClientID = Codecs::NewGuid();
    AddMissing(profile,
               {"UserPurchasesComponent", "UserSettingsComponent", "CurrencySaveComponent", "CodexSaveComponent",
                "SequenceSaveComponent", "TutorialSaveComponent", "MarketSaveComponent", "PendingIapSaveComponent",
                "BaseInformationSaveComponent", "AbTestSaveComponent", "EventGameSaveComponent", "SocialSaveComponent",
                "LocalNotificationsSaveComponent", "AdSaveComponent", "CompensationsComponent", "WickerySaveComponent",
                "OfferSaveComponent", "DeepLinkSaveComponent"});
    const Names island{"FieldDefComponent", "QuestSaveComponent", "FogSaveComponent", "AirShipSaveComponent",
                       "CloneBalloonSaveComponent"};
    AddField<MainFieldSaveComponent>(
        profile, {"FieldDefComponent", "QuestSaveComponent", "FogSaveComponent", "AirShipSaveComponent",
                  "CloneBalloonSaveComponent", "OrdersSaveComponent"});
    AddField<EventGame1SaveComponent>(profile, island);
    AddField<EventGame2SaveComponent>(profile, island);
    AddField<EventGame3SaveComponent>(profile, island);
    const std::string field = profile.NextFieldName();
    profile.ToggleField(profile.HasField(field) ? field : GameFieldNames::MAIN_FIELD_NAME);
}

std::shared_ptr<UserProfile> DefaultProfileBuilder::Create() {
    auto profile = New<UserProfile>();
    SetupComponents(*profile);
    constexpr struct {
        std::string_view currency;
        int amount;
    } kStart[] = {{Currency::Level, 1},        {Currency::WorkerLimit, 2},  {Currency::Energy, 80},
                  {Currency::EnergyLimit, 79}, {Currency::EventEnergy, 75}, {Currency::EventEnergyLimit, 75}};
    for (auto& [currency, amount] : kStart) profile->GetStorageItem(currency).Amount = amount;
    profile->SystemVersion = UserProfile::PROFILE_VERSION;
    return profile;
}
