#include "economy/purse.h"
#include <algorithm>
#include <limits>
#include "core/currency.h"
#include "core/unsaved.h"
#include "profile/current_profile.h"
#include "profile/user_profile.h"
#include "profile/user_purchases.h"

namespace {
StorageItem* Item(std::string_view currency) {
    const auto profile = CurrentProfile();
    return profile && Currency::GetCurrencyDef(currency) ? &profile->GetStorageItem(currency) : nullptr;
}
int Clamped(std::int64_t amount) {
    using Int = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<std::int64_t>(amount, Int::min(), Int::max()));
}
void Add(int& to, int amount) { to = Clamped(std::int64_t{to} + amount); }

// Real money and video ads aren't balances: callers make sure that the player has paid the money or watched the ad.
bool IsPaidElsewhere(std::string_view currency) { return currency == Currency::Cash || currency == Currency::AD; }
bool IsTaken(const CurrencyPair& price) {
    return price.Amount > 0 && !IsPaidElsewhere(price.Currency) &&
           Currency::GetCurrencyDef(price.Currency)->IsConsumable;
}
}  // namespace

int Purse::Balance(std::string_view currency) const {
    const auto* item = Item(currency);
    return item ? item->Amount : 0;
}
int Purse::Shown(std::string_view currency) const {
    const auto found = on_the_way_.find(currency);
    return Balance(currency) - (found == on_the_way_.end() ? 0 : found->second);
}

std::optional<CurrencyPair> Purse::Missing(const std::vector<CurrencyPair>& prices) const {
    for (const auto& price : prices) {
        if (price.Amount <= 0 || IsPaidElsewhere(price.Currency)) continue;
        const auto* def = Currency::GetCurrencyDef(price.Currency);
        std::int64_t needed = 0;
        for (const auto& other : prices)
            if (other.Currency == price.Currency) {
                if (def && def->IsConsumable) needed += std::max(0, other.Amount);
                else needed = std::max<std::int64_t>(needed, other.Amount);
            }
        const std::int64_t missing = needed - Balance(price.Currency);
        if (!def || missing > 0) return CurrencyPair{price.Currency, Clamped(missing)};
    }
    return std::nullopt;
}

bool Purse::MakeDeal(const Deal& deal, bool on_its_way) {
    auto* bought = Item(deal.Product);
    if (!bought) {
        LogBook::Error("Can't buy or give " + deal.Product + ": it is no currency, or no save is loaded");
        return false;
    }
    if (!CanPay(deal.Prices)) return false;
    for (const auto& price : deal.Prices)
        if (IsTaken(price)) {
            auto& paid = *Item(price.Currency);
            Add(paid.Amount, -price.Amount);
            Add(paid.SpentAmount, price.Amount);
        }
    if (deal.Amount > 0) {
        Add(bought->Amount, deal.Amount);
        Add(bought->BoughtAmount, deal.Amount);
    }
    MarkUnsaved();
    if (on_its_way) Add(on_the_way_[deal.Product], deal.Amount);
    for (const auto& price : deal.Prices)
        if (IsTaken(price)) OnShownChanged(price.Currency);
    if (deal.Amount > 0 && !on_its_way) OnShownChanged(deal.Product);
    OnDeal(deal);
    return true;
}

void Purse::Arrive(std::string_view currency, int amount) {
    auto& left = on_the_way_[std::string(currency)];
    left = std::max(0, left - amount);
    OnShownChanged(currency);
}
