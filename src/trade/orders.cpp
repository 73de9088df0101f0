#include "trade/orders.h"
#include <algorithm>
#include <numeric>
#include "board/board_events.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/codex.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/lessons.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "engine/system/random.h"
#include "pieces/match_definition.h"
#include "progress/levels.h"
#include "trade/customer.h"
#include "trade/orders_save.h"
#include "world/garden/obstacles.h"

namespace {
// Dishes with fewer missing ingredients than this are preferred to those with more.
constexpr int kNear = 3;

template <class Test>
bool AnyIngredient(const OrderDef& dish, Test test) {
    return std::ranges::any_of(dish.Prices, test, [](auto& price) { return PieceType::Parse(price.Currency); });
}
}  // namespace

void OrderDef::Describe(Members& m) { m("Uid", Uid)("Delay", Delay)("Prices", Prices)("Rewards", Rewards); }
bool OrderDef::CanBeGrown() const {
    const auto chains = GameData<MatchDefinitionComponent>();
    return chains &&
           !AnyIngredient(*this, [&](int fruit) { return !CodexService::IsPieceUnlocked(chains->GetPrevious(fruit)); });
}
bool OrderDef::IsRetired() const { return AnyIngredient(*this, ObstaclesDataManager::CheckProductionDead); }
std::vector<CurrencyPair> OrderDef::Missing() const {
    std::vector<CurrencyPair> missing;
    for (const auto& [ingredient, amount] : Prices)
        if (const int lack = amount - CurrencyHelper::Balance(ingredient); lack > 0)
            missing.push_back({ingredient, lack});
    return missing;
}

int Order::Dish() const { return PieceType::Parse(Def.Uid); }
void Order::SetState(OrderState state) {
    const auto from = std::exchange(state_, state);
    MarkUnsaved();
    OnChanged(from, state);
    if (const auto orders = GameData<OrdersDataManager>()) orders->OnOrdersChanged();
}
void Order::Check() {
    if (state_ != OrderState::Waiting && state_ != OrderState::Enough) return;
    const auto now = Def.Missing().empty() ? OrderState::Enough : OrderState::Waiting;
    if (now != state_) SetState(now);
}

void OrdersDataManager::Reload() {
    recipes_.clear();
    orders_.clear();
    if (!Locker()) Add<LockerComponent>();
    if (!TutorialProgressService::IsCompeted(Lesson::Orders)) Locker()->Lock(*this, false);
    if (const auto purse = PurseService::Current())
        purse_ = purse->OnDeal.Connect(this, [this](const Deal& deal) {
            // If the player has just paid for an order, Cook() itself updates the orders.
            if (deal.Product != Currency::Order) UpdateOrders();
        });

    auto table = HybridConfigDataMapper("configs/orders.data").LoadData<std::vector<OrderDef>>();
    loaded_ = table.has_value();
    if (!loaded_) return LogBook::Error(table.error());
    const auto levels = GameData<LevelsDataManager>();
    recipes_ = *std::move(table);
    for (auto& dish : recipes_) dish.Level = levels ? levels->LevelOfDish(dish.Uid) : -1;
    std::ranges::stable_sort(recipes_, {}, &OrderDef::Level);

    const auto save = Saved<OrdersSaveComponent>();
    if (!save || !save->Orders) return;
    save->Later.clear();
    for (const auto& saved : *save->Orders) {
        const auto* dish = GetOrderDef(saved.Id);
        if (dish && saved.State <= OrderState::Reward && !OrderOf(saved.Customer)) {
            orders_.push_back(New<Order>(*dish, saved.Customer));
            continue;
        }
        LogBook::Warning("An order in the save is unknown or invalid, and left out: " + saved.Serialize());
        if (saved.IsPaid()) save->Later.push_back(saved);
    }
}

const OrderDef* OrdersDataManager::GetOrderDef(std::string_view dish) const {
    const auto found = std::ranges::find(recipes_, dish, &OrderDef::Uid);
    return found == recipes_.end() ? nullptr : &*found;
}
Handle<Order> OrdersDataManager::OrderOf(int customer) const {
    const auto found = std::ranges::find(orders_, customer, [](auto& order) { return order->Customer; });
    return found == orders_.end() ? nullptr : *found;
}
bool OrdersDataManager::HasRoom() const {
    const auto constants = GameData<ConstantsDataManager>();
    return constants && static_cast<int>(orders_.size()) < constants->MaxOrders;
}
void OrdersDataManager::UpdateOrders() {
    for (const auto& order : std::vector(orders_)) order->Check();
}

Handle<Order> OrdersDataManager::GetOrder(int customer) {
    const auto* dish = HasRoom() ? Choose() : nullptr;
    if (!dish) return nullptr;
    orders_.push_back(New<Order>(*dish, customer));
    MarkUnsaved();
    OnOrdersChanged();
    return orders_.back();
}

// Chooses the dish of a new order:
// - The first orders of a new game are fixed.
// - Later, the dish is drawn from those that the player can cook now.
// - If there are none, the dish is usually one with few missing ingredients.
// If possible, avoids dishes that are already ordered, and the dish of the last order.
const OrderDef* OrdersDataManager::Choose() const {
    const auto levels = GameData<LevelsDataManager>();
    const auto sequence = levels ? levels->GetSequence<SequenceHardComponent>(Currency::Order) : nullptr;
    if (!sequence) return nullptr;
    const auto find = [&](const ItemWeight& wish) {
        const auto* dish = GetOrderDef(wish.Uid);
        return dish && dish->CanBeGrown() ? dish : nullptr;
    };
    for (const auto& wish : std::vector(sequence->GetHardLine()))
        if (const auto* dish = find(wish)) {
            sequence->RemoveHardItem(wish);
            return dish;
        }

    auto line = sequence->GetLine();
    const auto strike = [&](std::string_view dish) {
        const auto found = std::ranges::find(line, dish, &ItemWeight::Uid);
        if (found != line.end()) line.erase(found);
    };
    for (const auto& order : orders_) strike(order->Def.Uid);
    if (line.empty()) line = sequence->GetLine();
    if (line.size() > 1) strike(last_);

    std::vector<const OrderDef*> ready, near, far;
    for (const auto& wish : line) {
        const auto* dish = find(wish);
        if (!dish) continue;
        const auto missing = dish->Missing();
        const int count = std::accumulate(missing.begin(), missing.end(), 0,
                                          [](int sum, const CurrencyPair& pair) { return sum + pair.Amount; });
        (count == 0 ? ready : count < kNear ? near : far).push_back(dish);
    }
    auto& random = Random::Shared();
    if (!ready.empty()) return random.OneOf(ready);
    if (near.empty()) return far.empty() ? nullptr : random.OneOf(far);
    const bool takes_far = !far.empty() && random.Below(3) == 0;
    return random.OneOf(takes_far ? far : near);
}

void OrdersDataManager::RemoveOrder(Order& order, bool isSilent) {
    const auto keep = Share(&order);
    const auto board = FirstBoard();
    if (!isSilent && board) board->Events().Raise(OrderCompleted{&order});
    last_ = order.Def.Uid;
    std::erase(orders_, keep);
    MarkUnsaved();
    OnOrdersChanged();

    auto idle = CustomerComponent::All();
    std::erase_if(idle, [](auto& customer) { return !customer->IsIdle(); });
    Random::Shared().Shuffle(idle);
    const auto constants = GameData<ConstantsDataManager>();
    const int room = constants ? constants->MaxOrders - static_cast<int>(orders_.size()) : 0;
    for (int i = 0; i < std::min(room, static_cast<int>(idle.size())); ++i)
        idle[static_cast<std::size_t>(i)]->RestartCooldown();
}
void OrdersDataManager::ForgetRetired() {
    for (const auto& customer : CustomerComponent::All()) customer->ForgetRetired();
}
