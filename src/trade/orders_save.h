// The orders of an island that are kept: who ordered what, and how far it has come.
#pragma once
#include "profile/saved_part.h"
#include "trade/orders.h"

struct OrderSaveItem {
    std::string Id;  // the dish
    int Customer = 0;
    OrderState State = OrderState::Waiting;
    bool IsStart = false, IsStartCooldown = false;  // it cooks; he thinks about the next one
    std::int64_t StartTime = 0, CooldownTime = 0;   // since then
    bool IsPaid() const { return State == OrderState::InProgress || State == OrderState::Complete; }
    std::string Serialize() const;  // "RC_I,3000100,2,1,0,1766484000,0"
    bool Deserialize(std::string_view text);
};

struct OrdersSaveComponent : SavedPart<OrdersSaveComponent> {
    std::optional<std::vector<OrderSaveItem>> Orders;
    std::vector<OrderSaveItem> Later;  // of these: paid, but unknown today, or its customer has another one
    OrderedMap<std::int32_t, std::int64_t> Thinking;  // customers who have no order yet: since when
    void Describe(Members& m) override { m("Orders", Orders)("Thinking", Thinking); }
    void Collect() override;
};
