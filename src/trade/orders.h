// Recipes, and the orders of islanders. From time to time, an islander orders a dish that the player can cook
// (customer.h). The player pays with the ingredients, and the dish cooks for a while. Then the dish is put onto the
// board, where a tap unwraps it (dish.h).
#pragma once
#include "board/lockers.h"
#include "core/board_position.h"
#include "core/currency_pair.h"
#include "core/game_data.h"

struct OrderDef {     // A recipe.
    std::string Uid;  // The dish, a piece type.
    int Level = -1;   // Player level that unlocks the recipe. -1: no longer ordered.
    int Delay = 0;    // Cooking time in seconds.
    // `Prices`: the ingredients. `Rewards`: the pieces that the player gets by unwrapping the dish.
    std::vector<CurrencyPair> Prices, Rewards;
    void Describe(Members& m);

    bool CanBeGrown() const;                    // True if the player knows the beds of all ingredients.
    bool IsRetired() const;                     // True if an ingredient is from a crop that the player has given up.
    std::vector<CurrencyPair> Missing() const;  // Ingredients that the player still needs.
};

enum class OrderState {  // Saves use these numbers.
    Waiting,             // Ingredients are missing.
    Enough,              // The player has all ingredients.
    InProgress,          // The dish is cooking.
    Complete,
    Reward,  // Closed: the dish was handed out, or the order was removed.
};

class Order : public Object {
public:
    Order(OrderDef def, int customer) : Def(std::move(def)), Customer(customer) {}
    const OrderDef Def;
    const int Customer;  // The islander's piece type.
    int Dish() const;

    OrderState State() const { return state_; }
    void SetState(OrderState state);
    // Changes the state to Waiting or Enough, depending on the player's ingredients. No effect once the order is paid.
    void Check();
    Signal<OrderState, OrderState> OnChanged;  // The old and the new state.

private:
    OrderState state_ = OrderState::Waiting;
};

class OrdersDataManager : public Component<OrdersDataManager, DataManager>, public ILockerComponent {
public:
    void Reload() override;
    bool IsLoaded() const { return loaded_; }  // If false, the table is broken, and saves keep their old orders.
    // While this is locked, islanders order nothing.
    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }

    const std::vector<OrderDef>& Recipes() const { return recipes_; }  // Sorted by level, lowest first.
    const OrderDef* GetOrderDef(std::string_view dish) const;
    const std::vector<std::shared_ptr<Order>>& Orders() const { return orders_; }
    Handle<Order> OrderOf(int customer) const;

    bool HasRoom() const;  // True if the maximum number of open orders isn't reached.
    bool CheckStart() const { return !Locker()->IsLocked() && HasRoom(); }
    // Creates an order. Null if too many are open, or if the player couldn't cook any dish.
    Handle<Order> GetOrder(int customer);
    // Removes an order. Then idle customers, including the one who was served, begin to wait for their next order, but
    // only as many as can order. If `isSilent` is true, doesn't raise OrderCompleted.
    void RemoveOrder(Order& order, bool isSilent);
    // Checks which orders can be paid now. Called automatically when the player's balances change.
    void UpdateOrders();
    // Removes orders that aren't paid yet and need a crop that the player has given up.
    void ForgetRetired();

    Signal<> OnOrdersChanged;  // An order was added or removed, or has changed its state.

private:
    const OrderDef* Choose() const;
    bool loaded_ = false;
    std::vector<OrderDef> recipes_;
    std::vector<std::shared_ptr<Order>> orders_;
    std::string last_;  // The dish of the order that was closed last.
    Connection purse_;
};

// The event OrderRush (events/order_rush.cpp): serving one chosen customer brings an extra reward.
class IOrderRush : public Object {
public:
    virtual int Customer() const = 0;  // Piece type of the chosen customer. -1: none.
    virtual void SelectCustomer() = 0;
    virtual void OnDishGiven(int dish, int customer, const std::vector<BoardPosition>& where) = 0;
};
class OrderRushService : public QvService<IOrderRush> {
public:
    static bool IsChosenCustomer(int customer) {
        const auto rush = Current();
        return rush && rush->Customer() == customer;
    }
};

struct OrdersModel {  // Opens the window of all orders.
    static constexpr auto kWindow = "OrdersWindow";
    Handle<Order> Select = nullptr;  // The order to select. Null: the first one.
};
