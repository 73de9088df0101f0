#include "pieces/reward_value.h"
#include <algorithm>
#include <cmath>
#include <limits>
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_text.h"
#include "pieces/pieces_data_manager.h"

namespace {
int Clamped(double amount) {
    return static_cast<int>(std::clamp(amount, 0.0, static_cast<double>(std::numeric_limits<int>::max())));
}
const PieceDef* PieceOf(const CurrencyPair& reward) {
    return Currency::GetCurrencyDef(reward.Currency) ? nullptr : GetPieceDef(PieceType::Parse(reward.Currency));
}
std::optional<int> LamplightInCrystals(const CurrencyPair& reward) {
    if (reward.Currency != Currency::Mana) return std::nullopt;
    const float power = reward.Amount <= 550 ? 0.84948498F : 0.84741312F;  // A little cheaper in large amounts.
    return Clamped(std::ceil(std::pow(static_cast<float>(reward.Amount), power)));
}
std::optional<int> Coins(const CurrencyPair& reward, const ConstantsDataManager& constants) {
    if (reward.Currency == Currency::Coins) return reward.Amount;
    if (reward.Currency == Currency::Crystals)
        return Clamped(std::ceil(static_cast<float>(reward.Amount) * constants.CrystalsToCoins));
    if (reward.Currency == Currency::Energy) return Clamped(double{1} * reward.Amount * constants.EnergyToCoins);
    if (const auto crystals = LamplightInCrystals(reward)) return Coins({Currency::Crystals, *crystals}, constants);
    const auto* piece = PieceOf(reward);
    if (!piece || !piece->ExchangePrice) return std::nullopt;
    return Clamped(double{1} * piece->ExchangePrice->Amount * reward.Amount);
}
std::optional<int> Crystals(const CurrencyPair& reward, const ConstantsDataManager& constants) {
    if (reward.Currency == Currency::Crystals) return reward.Amount;
    if (const auto crystals = LamplightInCrystals(reward)) return crystals;
    const auto coins = Coins(reward, constants);
    if (!coins || constants.CrystalsToCoins <= 0) return std::nullopt;
    return Clamped(std::ceil(static_cast<float>(*coins) / constants.CrystalsToCoins));
}
template <class Value>
int Sum(const std::vector<CurrencyPair>& rewards, Value value) {
    const auto constants = GameData<ConstantsDataManager>();
    double sum = 0;
    for (const auto& reward : rewards)
        if (constants) sum += value(reward, *constants).value_or(0);
    return Clamped(sum);
}
}  // namespace

int RewardValue::InCoins(const std::vector<CurrencyPair>& rewards) { return Sum(rewards, Coins); }
int RewardValue::InCrystals(const std::vector<CurrencyPair>& rewards) { return Sum(rewards, Crystals); }

std::string RewardValue::Text(const std::vector<CurrencyPair>& rewards, std::string_view between) {
    // Adds up pieces that hold the same currency.
    OrderedMap<std::string, int> shown;
    for (const auto& reward : rewards) {
        const auto* piece = PieceOf(reward);
        if (piece && piece->SpawnResources && PieceType::Is(piece->Id(), PieceTypeFilter::Resource))
            shown[piece->SpawnResources->Currency] +=
                Clamped(double{1} * piece->SpawnResources->Amount * reward.Amount);
        else shown[reward.Currency] += reward.Amount;
    }
    std::vector<CurrencyPair> pairs;
    for (const auto& [currency, amount] : shown) pairs.push_back({currency, amount});
    return CurrencyText::Of(pairs, between);
}

std::vector<CurrencyPair> RewardValue::AsPieces(const CurrencyPair& amount) {
    std::vector<std::pair<int, int>> holders;  // Amount that the piece holds, and its type.
    for (const int id : PieceType::GetIdsByFilter(PieceTypeFilter::Resource))
        if (const auto* piece = GetPieceDef(id))
            if (piece->SpawnResources && piece->SpawnResources->Currency == amount.Currency &&
                piece->SpawnResources->Amount > 0)
                holders.emplace_back(piece->SpawnResources->Amount, id);
    std::ranges::stable_sort(holders, std::greater(), &std::pair<int, int>::first);
    std::vector<CurrencyPair> pieces;
    int left = amount.Amount;
    for (const auto& [holds, id] : holders) {
        if (left >= holds) pieces.push_back({PieceType::Parse(id), left / holds});
        left %= holds;
    }
    return pieces;
}
