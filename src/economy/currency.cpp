#include "economy/currency.h"
#include <algorithm>
#include <iterator>

namespace {
constexpr CurrencyDef kAll[] = {{0, "Cash"},
                                {10, "Coins"},
                                {20, "Crystals"},
                                {30, "Mana"},
                                {31, "ManaFake"},
                                {32, "MistMana"},
                                {40, "Energy"},
                                {41, "EnergyLimit"},
                                {42, "EnergyStep"},
                                {45, "EventEnergy"},
                                {46, "EventEnergyLimit"},
                                {47, "EventEnergyStep"},
                                {50, "Worker"},
                                {51, "WorkerLimit"},
                                {52, "WorkerExtra"},
                                {53, "WorkerBuyCount"},
                                {60, "Level"},
                                {61, "Experience"},
                                {70, "Codex"},
                                {71, "Order"},
                                {72, "Back"},
                                {80, "Market"},
                                {90, "Workplace"},
                                {100, "Fog"},
                                {110, "Quest"},
                                {120, "Damage"},
                                {130, "Timer"},
                                {140, "Firefly"},
                                {150, "Character"},
                                {160, "Offer"},
                                {170, "Token"},
                                {171, "TokenStep"},
                                {172, "EventToken"},
                                {173, "EventTokenStep"},
                                {174, "ShortEventMarker"},
                                {175, "WorkshopEventMarker"},
                                {180, "Island"},
                                {190, "AD"},
                                {1000, "Resources"},
                                {1001, "PR_A5"},
                                {1002, "PR_B5"},
                                {1003, "PR_C5"},
                                {1004, "PR_D5"},
                                {1005, "PR_E5"},
                                {1006, "PR_F5"},
                                {1007, "PR_G5"},
                                {1008, "PR_H5"},
                                {1009, "PR_I5"},
                                {1010, "PR_J5"},
                                {1011, "PR_K5"}};

template <class Key, class Member>
const CurrencyDef* Find(const Key& key, Member member) {
    const auto found = std::ranges::find(kAll, key, member);
    return found == std::end(kAll) ? nullptr : found;
}
}  // namespace

const CurrencyDef* Currency::GetCurrencyDef(std::string_view name) { return Find(name, &CurrencyDef::Name); }
const CurrencyDef* Currency::GetCurrencyDef(int id) { return Find(id, &CurrencyDef::Id); }
