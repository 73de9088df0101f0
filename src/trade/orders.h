// What islanders would like to eat. Now and then one of them orders a dish that the player can make (customer.h). She
// pays its ingredients, it cooks for a while, and then stands on the board to be unwrapped (dish.h).
#pragma once
#include "board/lockers.h"
#include "core/board_position.h"
#include "core/currency_pair.h"
#include "core/game_data.h"

struct OrderDef {                               // a recipe
    std::string Uid;                            // the dish, a piece
    int Level = -1;                             // that brings it; -1: nobody orders it any more
    int Delay = 0;                              // seconds it cooks
    std::vector<CurrencyPair> Prices, Rewards;  // ingredients; pieces that the dish unwraps
    void Describe(Members& m);

    bool CanBeGrown() const;                    // the player knows the plants that bear its ingredients
    bool IsRetired() const;                     // one of them is grown no more
    std::vector<CurrencyPair> Missing() const;  // of each ingredient, to cook it now
};

enum class OrderState {  // saved by number
    Waiting,             // for ingredients
    Enough,              // of them
    InProgress,          // it cooks
    Complete,
    Reward,  // given out, or forgotten
};

class Order : public Object {
public:
    Order(OrderDef def, int customer) : Def(std::move(def)), Customer(customer) {}
    const OrderDef Def;
    const int Customer;  // the type of the piece that he is
    int Dish() const;

    OrderState State() const { return state_; }
    void SetState(OrderState state);
    void Check();                              // are there ingredients enough now?
    Signal<OrderState, OrderState> OnChanged;  // from, to

private:
    OrderState state_ = OrderState::Waiting;
};

class OrdersDataManager : public Component<OrdersDataManager, DataManager>, public ILockerComponent {
public:
    void Reload() override;
    bool IsLoaded() const { return loaded_; }  // otherwise the save keeps what it holds
    Handle<LockerComponent> Locker() const override {
        return GetComponent<LockerComponent>();
    }  // locked: nobody orders

    const std::vector<OrderDef>& Recipes() const { return recipes_; }  // by their levels, the lowest first
    const OrderDef* GetOrderDef(std::string_view dish) const;
    const std::vector<std::shared_ptr<Order>>& Orders() const { return orders_; }
    Handle<Order> OrderOf(int customer) const;

    bool HasRoom() const;  // for one more order
    bool CheckStart() const { return !Locker()->IsLocked() && HasRoom(); }
    // What he would like; none, when there is no room, or nothing that the player could cook.
    Handle<Order> GetOrder(int customer);
    void RemoveOrder(Order& order, bool isSilent);  // others may order now
    void UpdateOrders();                            // what the player has of ingredients has changed
    void ForgetRetired();                           // orders that can't be cooked any more

    Signal<> OnOrdersChanged;  // one came, went, or is in another state

private:
    const OrderDef* Choose() const;
    bool loaded_ = false;
    std::vector<OrderDef> recipes_;
    std::vector<std::shared_ptr<Order>> orders_;
    std::string last_;  // the dish that was ordered last
    Connection purse_;
};

// For a while one customer is worth more than the others: an event that is built far above (events/).
class IOrderRush : public Object {
public:
    virtual int Customer() const = 0;  // -1: none
    virtual void SelectCustomer() = 0;
    virtual void OnDishGiven(int dish, int customer, const std::vector<BoardPosition>& where) = 0;
};
class OrderRushService : public QvService<IOrderRush> {
public:
    static bool IsAbout(int customer) {
        const auto rush = Current();
        return rush && rush->Customer() == customer;
    }
};

struct OrdersModel {  // the window of all orders
    static constexpr auto kWindow = "OrdersWindow";
    Handle<Order> Select = nullptr;  // none: the first
};
