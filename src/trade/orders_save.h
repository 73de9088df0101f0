// The saved orders of an island.
#pragma once
#include "profile/saved_part.h"
#include "trade/orders.h"

struct OrderSaveItem {
    std::string Id;  // The dish.
    int Customer = 0;
    OrderState State = OrderState::Waiting;
    // Whether the customer's `Timer` and `Cooldown` are running.
    bool IsStart = false, IsStartCooldown = false;
    std::int64_t StartTime = 0, CooldownTime = 0;  // When these timers started, in Unix seconds.
    bool IsPaid() const { return State == OrderState::InProgress || State == OrderState::Complete; }
    std::string Serialize() const;  // For example "RC_I,3000100,2,1,0,1766484000,0".
    bool Deserialize(std::string_view text);
};

struct OrdersSaveComponent : SavedPart<OrdersSaveComponent> {
    std::optional<std::vector<OrderSaveItem>> Orders;
    // Paid orders that can't go on now, because the current tables lack the recipe, or the customer has another order.
    // Saves contain them in `Orders`, so that the player doesn't lose the dish.
    std::vector<OrderSaveItem> Later;
    // For each customer without an order (piece type): when the cooldown started, in Unix seconds.
    OrderedMap<std::int32_t, std::int64_t> Thinking;
    void Describe(Members& m) override { m("Orders", Orders)("Thinking", Thinking); }
    void Collect() override;
};
