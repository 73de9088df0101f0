// Currencies: all balances of the player, such as coins, energy and builders. Never change the name or the id of a
// currency: tables and code use the names, and saves use the ids.
#pragma once
#include <string>
#include <string_view>

struct CurrencyDef {
    int Id;
    std::string_view Name;
    // Islands on which merges can pay this currency.
    enum Fields { Everywhere, MainField, EventFields } PaidOn = Everywhere;
    // True: paying a price reduces the balance. False: the balance only has to be high enough.
    bool IsConsumable = true;
    std::string_view IconOf = {};

    std::string Icon() const;  // The name of the icon's picture, such as "icon_Coins".
    bool CountsOn(std::string_view field) const;
};

namespace Currency {
#define CURRENCY(name) inline constexpr std::string_view name = #name;
// clang-format off
CURRENCY(Cash) CURRENCY(Coins) CURRENCY(Crystals) CURRENCY(Mana) CURRENCY(ManaFake) CURRENCY(MistMana)
CURRENCY(Energy) CURRENCY(EnergyLimit) CURRENCY(EnergyStep)
CURRENCY(EventEnergy) CURRENCY(EventEnergyLimit) CURRENCY(EventEnergyStep)
CURRENCY(Worker) CURRENCY(WorkerLimit) CURRENCY(WorkerExtra) CURRENCY(WorkerBuyCount)
CURRENCY(Level) CURRENCY(Experience) CURRENCY(Codex) CURRENCY(Order) CURRENCY(Back) CURRENCY(Market)
CURRENCY(Workplace) CURRENCY(Fog) CURRENCY(Quest) CURRENCY(Damage) CURRENCY(Timer) CURRENCY(Firefly)
CURRENCY(Character) CURRENCY(Offer) CURRENCY(Token) CURRENCY(TokenStep) CURRENCY(EventToken) CURRENCY(EventTokenStep)
CURRENCY(ShortEventMarker) CURRENCY(WorkshopEventMarker) CURRENCY(Island) CURRENCY(AD) CURRENCY(Resources)
#undef CURRENCY

// Null if there is no such currency.
const CurrencyDef* GetCurrencyDef(std::string_view name);
const CurrencyDef* GetCurrencyDef(int id);
// clang-format on
}  // namespace Currency
