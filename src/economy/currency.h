// Currencies: every balance that a player has. Tables and code know them by name, saves by number: never change either.
#pragma once
#include <string_view>

struct CurrencyDef {
    int Id;
    std::string_view Name;
};

namespace Currency {
#define CURRENCY(name) inline constexpr std::string_view name = #name;
CURRENCY(Cash)
CURRENCY(Coins)
CURRENCY(Crystals) CURRENCY(Mana) CURRENCY(ManaFake) CURRENCY(MistMana) CURRENCY(Energy) CURRENCY(EnergyLimit)
    CURRENCY(EventEnergy) CURRENCY(EventEnergyLimit) CURRENCY(Worker) CURRENCY(WorkerLimit) CURRENCY(Level)
        CURRENCY(Experience) CURRENCY(EventToken)
#undef CURRENCY

            const CurrencyDef* GetCurrencyDef(std::string_view name);  // none for what is no currency
const CurrencyDef* GetCurrencyDef(int id);
}  // namespace Currency
