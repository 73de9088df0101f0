#include "events/islands.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "events/event_manager.h"
#include "fields/field_def.h"
#include "profile/fresh_profile.h"
#include "profile/user_purchases.h"
#include "ui/safe_queue.h"

static std::vector<Handle<FieldSaveComponent>> Fields() {
    return ProfileService::Current()->CurrentProfile()->GetComponentsBy<FieldSaveComponent>();
}

void Islands::Clear(std::string_view name) {
    const auto profile = ProfileService::Current()->CurrentProfile();
    for (const auto& field : Fields())
        if (field->Name() == name) profile->UnRegisterComponent(*field);
    DefaultProfileBuilder::SetupComponents(*profile);
    profile->GetStorageItem(Currency::EventEnergy).Amount = profile->GetStorageItem(Currency::EventEnergyLimit).Amount;
    SomethingToSave();
}

void Islands::ClearUnused() {
    const auto events = EventGamesLogicComponent::Current();
    for (const auto& field : Fields())
        if (field->Name() != GameFieldNames::MAIN_FIELD_NAME && !events->IsAnyActiveOn(field->Name()) &&
            field->GetComponent<FieldDefComponent>()->Pieces)
            Clear(std::string(field->Name()));
}

void Islands::BringHome() {
    const auto save = Saved<EventGameSaveComponent>();
    if (!save || !save->EventGameReward) return;
    DefaultSafeQueueBuilder::BuildAndRun("AirShipReward_Window", SafeQueuePriority::DEFAULT, false,
                                         {save.Get(), [save] {
                                              std::vector<CurrencyPair> pieces;
                                              const auto waiting = std::exchange(save->EventGameReward, std::nullopt);
                                              for (const auto& [type, count] : waiting->Payload)
                                                  pieces.push_back({PieceType::Parse(type), count});
                                              CurrencyHelper::Grant(pieces);
                                              SomethingToSave();
                                          }});
}
