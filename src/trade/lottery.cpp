#include "trade/lottery.h"
#include <algorithm>
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/item_weight.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "trade/market_save.h"

void LotteryDef::Describe(Members& m) {
    m("IsMain", IsMain)("IsNeedMore", IsNeedMore)("IsFirst", IsFirst)("Counter", Counter)("Reward", Reward);
    m("Weights", Weights);
}

void LotteryDataManager::Reload() {
    defs_.clear();
    auto table = HybridConfigDataMapper("configs/lottery.data").LoadData<std::vector<LotteryDef>>();
    if (table) defs_ = *std::move(table);
    else LogBook::Warning("LotteryDataManager: " + table.error());
}

namespace {
// The index in LotteryDef::Weights for the player's energy.
std::size_t EnergyBand() {
    const auto constants = GameData<ConstantsDataManager>();
    if (!constants) return 0;
    int limit = CurrencyHelper::Balance(Currency::EnergyLimit);
    std::size_t band = 0;
    for (const int more :
         {constants->LotteryEnergyLimitX, constants->LotteryEnergyLimitY, constants->LotteryEnergyLimitZ})
        if (CurrencyHelper::Balance(Currency::Energy) > (limit += more)) ++band;
    return band;
}
int TimesWon(const CurrencyPair& reward) {
    const auto save = Saved<MarketSaveComponent>();
    int times = 0;
    if (save)
        for (const auto& box : save->Lottrery) times += static_cast<int>(std::ranges::count(box.Rewards, reward));
    return times;
}
const LotteryDef* Draw(const std::vector<LotteryDef>& defs, bool main) {
    const auto band = EnergyBand();
    std::vector<ItemWeight> left, all;
    for (std::size_t i = 0; i < defs.size(); ++i) {
        if (defs[i].IsMain != main || band >= defs[i].Weights.size()) continue;
        all.push_back({std::to_string(i), defs[i].Weights[band]});
        if (TimesWon(defs[i].Reward) < defs[i].Counter) left.push_back(all.back());
    }
    // If all rewards have reached their daily maximum, draw from all of them, because a card must not be empty.
    const auto* drawn = ItemWeight::GetRandomItemLottery(left.empty() ? all : left);
    return drawn ? &defs[std::stoul(drawn->Uid)] : nullptr;
}
}  // namespace

std::vector<CurrencyPair> LotteryDataManager::GetRewards() const {
    const auto save = Saved<MarketSaveComponent>();
    const auto first = std::ranges::find_if(defs_, &LotteryDef::IsFirst);
    if (!(save && save->FirstEnergyClaimed) && first != defs_.end()) return {first->Reward};
    const auto* drawn = Draw(defs_, true);
    if (!drawn) return {};
    std::vector<CurrencyPair> rewards{drawn->Reward};
    if (const auto* more = drawn->IsNeedMore ? Draw(defs_, false) : nullptr) rewards.push_back(more->Reward);
    return rewards;
}
CurrencyPair LotteryDataManager::GetMaxEnergy() const {
    CurrencyPair most{Currency::Energy, 0};
    for (const auto& def : defs_)
        if (def.Reward.Currency == Currency::Energy && def.Reward.Amount > most.Amount) most = def.Reward;
    return most;
}
