#include "events/workshop_save.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "engine/system/plain_text.h"
#include "events/workshop.h"

namespace {
const InRecords<EventGameWorkshopSaveComponent> registered("EventGameWorkshopSaveComponent");

std::vector<int> Numbers(std::string_view text, char apart) {
    std::vector<int> numbers;
    for (const auto part : Split(text, apart, Empty::Drop)) numbers.push_back(ReadInt(part).value_or(0));
    return numbers;
}
}  // namespace

void EventGameWorkshopSaveComponent::Describe(Members& m) {
    m("State", State)("TimeIsStart", TimeIsStart)("Time", Time)("Pieces", Pieces)("Def", Def)("Treasure", Treasure);
}

void EventGameWorkshopSaveComponent::Collect() {
    const auto workshop = Workshop::Current();
    if (!workshop) return;
    const auto& timer = *workshop->timer_;
    State = static_cast<int>(workshop->state_);
    TimeIsStart = timer.IsExecuteable() ? 1 : 0;
    Time = timer.StartTimeLong();
    Pieces.clear();
    for (const auto& [type, count] : workshop->put_in_)
        Pieces += std::to_string(type) + "," + std::to_string(count) + ";";
    Treasure.clear();
    for (const int count : workshop->chests_) Treasure += std::to_string(count) + ",";
    Def.clear();
    if (!workshop->order_) return;
    const auto& order = *workshop->order_;
    const auto write = [&](int number) { Def += std::to_string(number) + ","; };
    for (const int number : {PieceType::Parse(order.Uid), order.Index, order.Delay, order.Lamplight()}) write(number);
    for (const auto& [currency, amount] : order.CreatePrices)
        if (currency != Currency::Mana) {
            write(PieceType::Parse(currency));
            write(amount);
        }
}

void Workshop::Restore(const EventGameWorkshopSaveComponent& save) {
    const auto def = Numbers(save.Def, ',');
    if (def.size() < 4 || PieceType::Parse(def[0]).empty()) return ChooseOrder();
    order_ = WorkshopOrder{PieceType::Parse(def[0]), def[1], def[2], {{Currency::Mana, def[3]}}};
    for (std::size_t i = 4; i + 1 < def.size(); i += 2)
        order_->CreatePrices.push_back({PieceType::Parse(def[i]), def[i + 1]});
    const auto chests = Numbers(save.Treasure, ',');
    std::copy_n(chests.begin(), std::min(chests.size(), chests_.size()), chests_.begin());
    for (const auto entry : Split(save.Pieces, ';', Empty::Drop))
        if (const auto pair = Numbers(entry, ','); pair.size() == 2) put_in_[pair[0]] += pair[1];
    state_ = static_cast<State>(std::clamp(save.State, 0, 2));
    timer_->Delay = order_->Delay;
    if (state_ == State::InProgress) timer_->Start(save.Time);
}
