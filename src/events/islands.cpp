#include "events/islands.h"
#include <algorithm>
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "events/event_save.h"
#include "events/event_windows.h"
#include "profile/fresh_profile.h"
#include "profile/user_purchases.h"
#include "progress/codex_save.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"

namespace {
void ClearIsland(UserProfile& profile, std::string_view name) {
    for (const auto& field : profile.GetComponentsBy<FieldSaveComponent>())
        if (field->Name() == name) profile.UnRegisterComponent(*field);
    DefaultProfileBuilder::SetupComponents(profile);
    auto& energy = profile.GetStorageItem(Currency::EventEnergy).Amount;
    // Fills up the energy, but keeps any amount above the limit, which the player has bought.
    energy = std::max(energy, profile.GetStorageItem(Currency::EventEnergyLimit).Amount);
}
}  // namespace

void Islands::Clear(std::string_view name) {
    ClearIsland(*ProfileService::Current()->CurrentProfile(), name);
    MarkUnsaved();
}
void Islands::ClearAll(UserProfile& left) {
    left.ToggleField(GameFieldNames::MAIN_FIELD_NAME);
    for (const auto currency : {Currency::EventEnergy, Currency::EventToken, Currency::EventTokenStep})
        left.GetStorageItem(currency).Amount = 0;
    for (const auto field : GameFieldNames::All)
        if (field != GameFieldNames::MAIN_FIELD_NAME) ClearIsland(left, field);
    std::erase_if(left.GetComponent<EventGameSaveComponent>()->EventGames,
                  [](const auto& event) { return EventSettings::Of(event.Type).IsIsland(); });
    auto& book = left.GetComponent<CodexSaveComponent>()->Data;  // Keys: the first piece of each chain.
    for (const int piece : PieceType::GetIdsByFilter(PieceTypeFilter::Event)) book.erase(piece);
}

bool Islands::IsPlayedIslandGone() {
    const auto save = Saved<EventGameSaveComponent>();
    const auto constants = GameData<ConstantsDataManager>();
    const auto now = DateTimeExtension::GetCurrentTime().Unix();
    return save && constants && std::ranges::any_of(save->EventGames, [&](auto& event) {
               return event.State == EventGameState::LastChance && EventSettings::Of(event.Type).IsHere() &&
                      event.LastChanceSince() + constants->EventLastChanceDelay <= now;
           });
}

void Islands::GrantWaitingPieces() {
    const auto save = Saved<EventGameSaveComponent>();
    const auto field = ProfileService::Current()->CurrentProfile()->PlayedFieldName();
    if (!save || !save->EventGameReward || field != GameFieldNames::MAIN_FIELD_NAME) return;
    const auto bring = [save] {
        std::vector<CurrencyPair> pieces;
        const auto waiting = std::exchange(save->EventGameReward, std::nullopt);
        if (!waiting) return;
        for (const auto& [type, count] : waiting->Payload) pieces.push_back({PieceType::Parse(type), count});
        AirShipReward window;
        for (const auto& piece : pieces) window.Add(piece);
        // Must come before Grant(), whose pieces may trigger other windows.
        UIService::Current()->ShowWindow(std::move(window));
        CurrencyHelper::Grant(pieces);
        MarkUnsaved();
    };
    DefaultSafeQueueBuilder::BuildAndRun("AirShipReward_Window", SafeQueuePriority::DEFAULT, false,
                                         {save.Get(), bring});
}
