#include "events/islands.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "events/event_save.h"
#include "events/event_windows.h"
#include "profile/fresh_profile.h"
#include "profile/user_purchases.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"

void Islands::Clear(std::string_view name) {
    const auto profile = ProfileService::Current()->CurrentProfile();
    for (const auto& field : profile->GetComponentsBy<FieldSaveComponent>())
        if (field->Name() == name) profile->UnRegisterComponent(*field);
    DefaultProfileBuilder::SetupComponents(*profile);
    profile->GetStorageItem(Currency::EventEnergy).Amount = profile->GetStorageItem(Currency::EventEnergyLimit).Amount;
    SomethingToSave();
}

bool Islands::HasGone() {
    const auto save = Saved<EventGameSaveComponent>();
    const auto constants = GameData<ConstantsDataManager>();
    const auto now = DateTimeExtension::GetCurrentTime().Unix();
    return save && constants && std::ranges::any_of(save->EventGames, [&](auto& event) {
               return event.State == EventGameState::LastChance && EventSettings::Of(event.Type).IsHere() &&
                      event.LastChanceTime + constants->EventLastChanceDelay <= now;
           });
}

void Islands::BringHome() {
    const auto save = Saved<EventGameSaveComponent>();
    const auto field = ProfileService::Current()->CurrentProfile()->CurrentFieldName();
    if (!save || !save->EventGameReward || field != GameFieldNames::MAIN_FIELD_NAME) return;
    const auto bring = [save] {
        std::vector<CurrencyPair> pieces;
        const auto waiting = std::exchange(save->EventGameReward, std::nullopt);
        if (!waiting) return;
        for (const auto& [type, count] : waiting->Payload) pieces.push_back({PieceType::Parse(type), count});
        AirShipReward window;
        for (const auto& piece : pieces) window.Rewards.push_back({piece.Currency});
        UIService::Current()->ShowWindow(std::move(window));  // first, or what the pieces set off finds a calm moment
        CurrencyHelper::Grant(pieces);
        SomethingToSave();
    };
    DefaultSafeQueueBuilder::BuildAndRun("AirShipReward_Window", SafeQueuePriority::DEFAULT, false,
                                         {save.Get(), bring});
}
