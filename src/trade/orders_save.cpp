#include "trade/orders_save.h"
#include <algorithm>
#include <array>
#include "board/first_board.h"
#include "engine/system/plain_text.h"
#include "trade/customer.h"

namespace {
const InRecords<OrdersSaveComponent> registered("OrdersSaveComponent");
}

std::string OrderSaveItem::Serialize() const {
    std::string text = Id;
    for (const std::int64_t n : {std::int64_t{Customer}, static_cast<std::int64_t>(State), std::int64_t{IsStart},
                                 std::int64_t{IsStartCooldown}, StartTime, CooldownTime})
        text += "," + std::to_string(n);
    return text;
}
bool OrderSaveItem::Deserialize(std::string_view text) {
    const auto parts = Split(text, ',', Empty::Drop);
    std::array<std::int64_t, 6> numbers{};
    if (parts.size() <= numbers.size()) return false;
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        const auto number = ReadLong(parts[i + 1]);
        if (!number) return false;
        numbers[i] = *number;
    }
    const auto& [customer, state, cooks, thinks, start, cooldown] = numbers;
    *this = {std::string(parts[0]),
             static_cast<int>(customer),
             static_cast<OrderState>(state),
             cooks == 1,
             thinks == 1,
             start,
             cooldown};
    return true;
}

void OrdersSaveComponent::Collect() {
    const auto orders = GameData<OrdersDataManager>();
    if (!orders || !orders->IsLoaded() || !FirstBoard()) return;  // Without a board, keep the saved orders.
    Orders = Later;
    Thinking.clear();
    for (const auto& customer : CustomerComponent::All())
        if (auto item = customer->Save()) {
            const auto later = std::ranges::find(*Orders, item->Customer, &OrderSaveItem::Customer);
            // OrdersDataManager::Reload() restores only the first order of each customer. If the current order is paid,
            // it must be the first.
            if (later != Orders->end() && item->IsPaid()) std::swap(*later, *item);
            Orders->push_back(*std::move(item));
        } else if (!customer->IsIdle()) {
            Thinking[customer->ContextPiece()->PieceType()] = customer->Cooldown->StartTimeLong();
        }
}
