#include "progress/levels.h"
#include <algorithm>
#include "core/currency.h"
#include "core/data_mapper.h"
#include "engine/base/holds.h"

namespace {
// Keys of the sequences. Saves and other modules use the same text.
constexpr auto kPieces = "Level", kResources = "Resources", kOrders = "Order";
}  // namespace

void LevelsDef::Describe(Members& m) {
    m("Index", Index)("Price", Price)("Rewards", Rewards)("PieceWeights", PieceWeights)("OrdersWeights", OrdersWeights);
    m("ResourcesWeights", ResourcesWeights)("HardOrders", HardOrders)("OrdersDelay", OrdersDelay);
}

void LevelsDataManager::Reload() {
    SequenceData::Reload();
    levels_.clear();
    auto table = HybridConfigDataMapper("configs/levels.data").LoadData<std::vector<LevelsDef>>();
    if (!table) return LogBook::Error(table.error());
    std::ranges::stable_sort(*table, {}, &LevelsDef::Index);
    for (auto& level : *table) {
        if (!levels_.empty())
            for (const auto weights :
                 {&LevelsDef::PieceWeights, &LevelsDef::OrdersWeights, &LevelsDef::ResourcesWeights})
                level.*weights = ItemWeight::ReplaceWeights(levels_.back().*weights, level.*weights);
        levels_.push_back(std::move(level));
    }
    AddSequence(kPieces, Current().PieceWeights);
    AddSequence(kResources, Current().ResourcesWeights);
    AddSequence<SequenceHardComponent>(kOrders, Current().OrdersWeights)->AddHard(Current().HardOrders);
}
void LevelsDataManager::UpdateSequence() {
    GetSequence(kPieces)->Reinit(Current().PieceWeights);
    GetSequence(kResources)->Reinit(Current().ResourcesWeights);
    const auto orders = GetSequence<SequenceHardComponent>(kOrders);
    orders->Reinit(Current().OrdersWeights);
    orders->AddHard(Current().HardOrders);
}

int LevelsDataManager::Level() const { return CurrencyHelper::Balance(Currency::Level); }
const LevelsDef& LevelsDataManager::Row(int level) const {
    static const LevelsDef none;
    if (levels_.empty()) return none;
    return levels_[static_cast<std::size_t>(std::clamp(level, 1, static_cast<int>(levels_.size())) - 1)];
}
std::int64_t LevelsDataManager::PriceOf(std::int64_t from, std::int64_t to) const {
    std::int64_t price = 0;
    for (const auto& level : levels_)
        if (level.Index >= from && level.Index < to) price += level.Price.Amount;
    return price;
}
std::vector<std::string> LevelsDataManager::NewDishes() const {
    std::vector<std::string> dishes;
    for (const auto& dish : Row(Level() + 1).OrdersWeights)
        if (!Holds(Current().OrdersWeights, dish.Uid, &ItemWeight::Uid)) dishes.push_back(dish.Uid);
    return dishes;
}
int LevelsDataManager::LevelOfDish(std::string_view dish) const {
    for (const auto& level : levels_)
        if (Holds(level.OrdersWeights, dish, &ItemWeight::Uid)) return level.Index;
    return -1;
}

bool LevelsDataManager::CanLevelUp() const { return Price() > 0 && CurrencyHelper::IsCanPurchase(Current().Price); }
std::shared_ptr<EarnedRewards> LevelsDataManager::LevelUp() {
    if (!CanLevelUp()) return nullptr;
    const auto left = Current();
    CurrencyHelper::Purchase(Currency::Level, 1, left.Price);
    CurrencyHelper::Grant({{Currency::EnergyLimit, 1}});
    auto earned = CurrencyHelper::Grant(left.Rewards);
    UpdateSequence();
    OnLevelUp();
    return earned;
}
