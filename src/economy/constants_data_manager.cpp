#include "economy/constants_data_manager.h"
#include <variant>
#include "core/data_mapper.h"
#include "engine/system/plain_text.h"

namespace {
struct ConstantsDef {
    std::string Key, Value;
    void Describe(Members& m) { m("Key", Key)("Value", Value); }
};
struct {
    std::string_view key;
    std::variant<int ConstantsDataManager::*, float ConstantsDataManager::*> member;
} const kAll[] = {
#define CONSTANT(name) {#name, &ConstantsDataManager::name},
    // clang-format off
    CONSTANT(MarketUpdateDelay) CONSTANT(MarketUpdatePrice) CONSTANT(StartLevelFirefly) CONSTANT(StartLevelEventGame)
    CONSTANT(StartLevelAD) CONSTANT(MaxOrders) CONSTANT(FreeTimeLimit) CONSTANT(HourBasePrice) CONSTANT(DayBasePrice)
    CONSTANT(EnergyPriceAddPercent) CONSTANT(EnergyRefillDelay) CONSTANT(EnergyPriceResetDelay)
    CONSTANT(EventEnergyRefillDelay) CONSTANT(EventEnergyPriceResetDelay) CONSTANT(DelayToClaimFreeEnergy)
    CONSTANT(MergeHintMinimalEffectiveness) CONSTANT(MergeHintMinimalLevel) CONSTANT(EventLastChanceDelay)
    CONSTANT(AdBuildingMinTime) CONSTANT(AdBuildingMaxTime) CONSTANT(AdBuildingSkipTime) CONSTANT(StartDelayFireflyAD)
    CONSTANT(FBConnectReward) CONSTANT(ReplacePiecesReward) CONSTANT(LotteryEnergyLimitX) CONSTANT(LotteryEnergyLimitY)
    CONSTANT(LotteryEnergyLimitZ) CONSTANT(ExtraWorkerDelay) CONSTANT(EmptySearchPercent) CONSTANT(FogFocusDelay)
    CONSTANT(EventWorkshopUpdatePrice) CONSTANT(CrystalsToCoins) CONSTANT(EnergyToCoins)
// clang-format on
#undef CONSTANT
};
}  // namespace

void ConstantsDataManager::Reload() {
    const auto table = HybridConfigDataMapper("configs/constants.data").LoadData<std::vector<ConstantsDef>>();
    if (!table) return LogBook::Error(table.error());
    for (const auto& [key, member] : kAll) {
        const auto found = std::ranges::find(*table, key, &ConstantsDef::Key);
        if (found == table->end()) continue;
        if (const auto* whole = std::get_if<0>(&member)) this->*(*whole) = ReadInt(found->Value).value_or(0);
        else this->*std::get<1>(member) = ReadFloat(found->Value).value_or(0);
    }
}
