// Currencies: every balance that a player has. Tables and code know them by name, saves by number: never change either.
#pragma once
#include <string>
#include <string_view>

struct CurrencyDef {
    int Id;
    std::string_view Name;
    enum Fields { Everywhere, MainField, EventFields } Where = Everywhere;  // islands on which merges yield it
    bool IsConsumable = true;  // a price is taken; else the balance must only be that high
    std::string_view IconOf = {};

    std::string Icon() const;  // the name of its picture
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
// clang-format on
#undef CURRENCY

                            const CurrencyDef* GetCurrencyDef(std::string_view name);  // none for what is no currency
const CurrencyDef* GetCurrencyDef(int id);
}  // namespace Currency
