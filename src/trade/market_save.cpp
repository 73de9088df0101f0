#include "trade/market_save.h"
#include <array>
#include "core/currency.h"
#include "core/game_time.h"
#include "engine/system/plain_text.h"

namespace {
const InRecords<MarketSaveComponent> registered("MarketSaveComponent");
}

std::string MarketSaveItem::Serialize() const {
    std::string text = std::to_string(Index);
    for (const int n : {ItemIndex, static_cast<int>(State), Piece, Amount, Capacity}) text += "," + std::to_string(n);
    return text;
}
bool MarketSaveItem::Deserialize(std::string_view text) {
    const auto parts = Split(text, ',', Empty::Drop);
    std::array<int, 6> n{0, -1, 0, -1, 0, -1};  // Old saves lack the last number.
    if (parts.size() + 1 < n.size()) return false;
    for (std::size_t i = 0; i < std::min(parts.size(), n.size()); ++i) {
        const auto number = ReadLong(parts[i]);
        if (!number || !std::in_range<int>(*number)) return false;
        n[i] = static_cast<int>(*number);
    }
    *this = {n[0], n[1], static_cast<MarketItemState>(n[2]), n[3], n[4], n[5]};
    return true;
}

std::string LotterySaveItem::Serialize() const {
    std::string text = std::to_string(Index) + ",";
    for (const auto& [name, amount] : Rewards)
        if (const auto* currency = Currency::GetCurrencyDef(name))
            text += std::to_string(currency->Id) + ":" + std::to_string(amount) + ",";
    return text;
}
bool LotterySaveItem::Deserialize(std::string_view text) {
    const auto parts = Split(text, ',', Empty::Drop);
    const auto index = parts.empty() ? std::nullopt : ReadLong(parts[0]);
    if (!index || !std::in_range<int>(*index)) return false;
    *this = {static_cast<int>(*index), {}};
    for (std::size_t i = 1; i < parts.size(); ++i) {
        const auto pair = Split(parts[i], ':', Empty::Drop);
        if (pair.size() != 2) continue;
        const auto id = ReadLong(pair[0]), amount = ReadLong(pair[1]);
        if (!id || !amount || !std::in_range<int>(*id) || !std::in_range<int>(*amount)) continue;
        if (const auto* currency = Currency::GetCurrencyDef(static_cast<int>(*id)))
            Rewards.push_back({std::string(currency->Name), static_cast<int>(*amount)});
    }
    return true;
}

void MarketSaveComponent::Describe(Members& m) {
    m("ResetMarketStartTime", ResetMarketStartTime)("FreeEnergyClaimTime", FreeEnergyClaimTime);
    m("EnergyLotteryResetTime", EnergyLotteryResetTime)("FirstEnergyClaimed", FirstEnergyClaimed);
    m("Slots", Slots)("Lottrery", Lottrery);
}
void MarketSaveComponent::Collect() {
    const auto market = GameData<MarketDataManager>();
    if (!market || !market->IsLoaded()) return;
    Slots.clear();
    for (const auto& item : market->Items())
        if (auto slot = item->Save()) Slots.push_back(*slot);
}
void MarketSaveComponent::CheckLottery() {
    const auto now = DateTimeExtension::GetCurrentTime(false);
    if (EnergyLotteryResetTime != 0) {
        const auto passed = now - DateTime::OfUnix(EnergyLotteryResetTime);
        if (std::abs(passed.ticks) < TimeSpan::kDay) return;
    }
    Lottrery.clear();
    EnergyLotteryResetTime = now.Unix();
    MarkUnsaved();
}
