#include "core/currency.h"
#include <algorithm>
#include <iterator>

namespace {
// clang-format off
constexpr CurrencyDef kAll[] = {
    {0, "Cash", CurrencyDef::Everywhere, false},
    {10, "Coins"},
    {20, "Crystals"},
    {30, "Mana", CurrencyDef::MainField},
    {31, "ManaFake"},
    {32, "MistMana"},
    {40, "Energy", CurrencyDef::MainField},
    {41, "EnergyLimit", CurrencyDef::MainField, true, "icon_Energy"},
    {42, "EnergyStep"},
    {45, "EventEnergy", CurrencyDef::EventFields},
    {46, "EventEnergyLimit", CurrencyDef::EventFields, true, "icon_EventEnergy"},
    {47, "EventEnergyStep"},
    {50, "Worker", CurrencyDef::MainField},
    {51, "WorkerLimit", CurrencyDef::MainField, true, "icon_Worker"},
    {52, "WorkerExtra", CurrencyDef::MainField},
    {53, "WorkerBuyCount", CurrencyDef::MainField},
    {60, "Level", CurrencyDef::MainField, true, "icon_Experience"},
    {61, "Experience", CurrencyDef::MainField},
    {70, "Codex", CurrencyDef::Everywhere, false},
    {71, "Order", CurrencyDef::Everywhere, false},
    {72, "Back", CurrencyDef::Everywhere, false},
    {80, "Market"},
    {90, "Workplace"},
    {100, "Fog"},
    {110, "Quest"},
    {120, "Damage"},
    {130, "Timer"},
    {140, "Firefly"},
    {150, "Character"},
    {160, "Offer"},
    {170, "Token", CurrencyDef::MainField},
    {171, "TokenStep"},
    {172, "EventToken", CurrencyDef::EventFields},
    {173, "EventTokenStep"},
    {174, "ShortEventMarker", CurrencyDef::Everywhere, false},
    {175, "WorkshopEventMarker", CurrencyDef::Everywhere, false},
    {180, "Island"},
    {190, "AD"},
    {1000, "Resources"},
    {1001, "PR_A5", CurrencyDef::MainField, true, "PR_A5"},
    {1002, "PR_B5", CurrencyDef::MainField, true, "PR_B5"},
    {1003, "PR_C5", CurrencyDef::MainField, true, "PR_C5"},
    {1004, "PR_D5", CurrencyDef::MainField, true, "PR_D5"},
    {1005, "PR_E5", CurrencyDef::MainField, true, "PR_E5"},
    {1006, "PR_F5", CurrencyDef::MainField, true, "PR_F5"},
    {1007, "PR_G5", CurrencyDef::MainField, true, "PR_G5"},
    {1008, "PR_H5", CurrencyDef::MainField, true, "PR_H5"},
    {1009, "PR_I5", CurrencyDef::MainField, true, "PR_I5"},
    {1010, "PR_J5", CurrencyDef::MainField, true, "PR_J5"},
    {1011, "PR_K5", CurrencyDef::MainField, true, "PR_K5"},
};
// clang-format on

template <class Key, class Member>
const CurrencyDef* Find(const Key& key, Member member) {
    const auto found = std::ranges::find(kAll, key, member);
    return found == std::end(kAll) ? nullptr : found;
}
}  // namespace

const CurrencyDef* Currency::GetCurrencyDef(std::string_view name) { return Find(name, &CurrencyDef::Name); }
const CurrencyDef* Currency::GetCurrencyDef(int id) { return Find(id, &CurrencyDef::Id); }

std::string CurrencyDef::Icon() const {
    return std::string(IconOf.empty() ? "icon_" : "") + std::string(IconOf.empty() ? Name : IconOf);
}
bool CurrencyDef::CountsOn(std::string_view field) const {
    return PaidOn == Everywhere || (PaidOn == MainField) == (field == "main");
}
