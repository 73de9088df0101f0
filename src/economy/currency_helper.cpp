#include "economy/currency_helper.h"
#include <algorithm>
#include "core/audio_service.h"
#include "core/currency.h"
#include "core/item_weight.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "economy/energy.h"
#include "engine/base/holds.h"
#include "engine/ui/controls.h"
#include "ui/hint_line.h"

namespace {
void OfferMissing(const std::vector<CurrencyPair>& prices, Later<> on_bought = {}) {
    const auto purse = PurseService::Current();
    const auto missing = purse ? purse->Missing(prices) : std::nullopt;
    if (!missing) return;
    if (const auto shops = ShopsService::Current(); shops && shops->Offer(*missing, std::move(on_bought))) return;
    HintLine::AddError("message.error.missing", CurrencyText::Of(*missing));
}
// If the clicked button takes coins or crystals, but isn't marked as `careful`, logs an error: the player could pay by
// an accidental tap.
void CheckButton(const std::vector<CurrencyPair>& prices) {
    const auto* button = Button::Clicked();
    if (!button || button->careful) return;
    for (const auto& [currency, amount] : prices)
        if (amount > 0 && (currency == Currency::Coins || currency == Currency::Crystals))
            LogBook::Error("A button that takes " + currency +
                           " must be `careful`, against accidental taps: " + button->Owner()->name);
}
}  // namespace

int CurrencyHelper::Balance(std::string_view currency) {
    const auto purse = PurseService::Current();
    return purse ? purse->Balance(currency) : 0;
}
bool CurrencyHelper::IsCanPurchase(const std::vector<CurrencyPair>& prices, bool offer) {
    if (offer) CheckButton(prices);
    const auto purse = PurseService::Current();
    const bool can = purse && purse->CanPay(prices);
    if (!can && offer) OfferMissing(prices);
    return can;
}
bool CurrencyHelper::IsCanPurchase(const CurrencyPair& price, bool offer, Later<> on_bought) {
    if (offer) CheckButton({price});
    const bool can = IsCanPurchase(std::vector{price});
    if (!can && offer) OfferMissing({price}, std::move(on_bought));
    return can;
}

bool CurrencyHelper::Purchase(std::string_view product, int amount, const std::vector<CurrencyPair>& prices) {
    return IsCanPurchase(prices, true) && PurseService::Current()->MakeDeal({std::string(product), amount, prices});
}
bool CurrencyHelper::Purchase(std::string_view product, int amount, const CurrencyPair& price) {
    return Purchase(product, amount, std::vector{price});
}
bool CurrencyHelper::Spend(const CurrencyPair& price) { return Purchase(Currency::Cash, 0, price); }

std::shared_ptr<EarnedRewards> CurrencyHelper::Grant(const std::vector<CurrencyPair>& rewards) {
    std::vector<CurrencyPair> currencies, pieces;
    const auto purse = PurseService::Current();
    for (const auto& reward : rewards) {
        if (reward.Amount <= 0) continue;
        EnergyComponent::AddDueRefill(reward);
        if (!Currency::GetCurrencyDef(reward.Currency)) pieces.push_back(reward);
        else if (purse && purse->MakeDeal({reward.Currency, reward.Amount}, true)) currencies.push_back(reward);
    }
    if (!pieces.empty()) PieceRewardsService::Current()->Keep(pieces);
    return std::make_shared<EarnedRewards>(std::move(currencies));
}
bool CurrencyHelper::CanGrant(const std::vector<CurrencyPair>& rewards) {
    return std::ranges::all_of(rewards, [](const CurrencyPair& reward) {
        return Currency::GetCurrencyDef(reward.Currency) ? reward.Currency != Currency::Level
                                                         : PieceNames::CanBeGiven(reward.Currency);
    });
}
std::shared_ptr<EarnedRewards> CurrencyHelper::Buy(const std::vector<CurrencyPair>& goods, const CurrencyPair& price) {
    if (!Spend(price)) return nullptr;
    PlaySoundOnPurchase(goods);
    return Grant(goods);
}
void CurrencyHelper::PlaySoundOnPurchase(const std::vector<CurrencyPair>& goods) {
    for (const auto& [currency, sound] :
         {std::pair{Currency::Energy, SoundId::BuyEnergy}, std::pair{Currency::EventEnergy, SoundId::BuyEnergy},
          std::pair{Currency::Coins, SoundId::BuySoftCurr}})
        if (Holds(goods, currency, &CurrencyPair::Currency)) PlaySound(sound);
}
