#include "core/item_weight.h"
#include <algorithm>
#include "engine/base/holds.h"
#include "engine/system/random.h"

namespace {
const ItemWeight* Draw(std::vector<ItemWeight>& weights, int lowest) {
    std::ranges::stable_sort(weights, {}, &ItemWeight::WeightCurrent);
    std::int64_t total = 0;
    for (auto& weight : weights) total += weight.WeightCurrent();
    std::int64_t left = Random::Shared().Between(lowest, static_cast<int>(std::min<std::int64_t>(total, INT32_MAX)));
    for (auto& weight : weights)
        if ((left -= weight.WeightCurrent()) <= 0) return &weight;
    return nullptr;
}
}  // namespace

const ItemWeight* ItemWeight::GetRandomItem(std::vector<ItemWeight>& weights) { return Draw(weights, 0); }
const ItemWeight* ItemWeight::GetRandomItemLottery(std::vector<ItemWeight>& weights) {
    return Draw(weights, weights.size() > 1 ? 1 : 0);
}
int ItemWeight::GetRandomItemIndex(std::vector<ItemWeight>& weights) {
    const auto* drawn = GetRandomItem(weights);
    return drawn ? static_cast<int>(drawn - weights.data()) : -1;
}

std::vector<std::uint8_t> ItemWeight::GetRandomSequence(const std::vector<ItemWeight>& weights, int seed) {
    // Longer lists are shortened to this size, with the same proportions: no player draws that many entries.
    constexpr std::int64_t kMaxSize = 1 << 16;
    const std::size_t entries = std::min<std::size_t>(weights.size(), 256);
    std::int64_t total = 0;
    for (std::size_t i = 0; i < entries; ++i) total += std::max(0, weights[i].WeightCurrent());
    std::vector<std::uint8_t> bag;
    std::int64_t up_to = 0;
    for (std::size_t i = 0; i < entries; ++i) {
        up_to += std::max(0, weights[i].WeightCurrent());
        const auto end = total > kMaxSize ? up_to * kMaxSize / total : up_to;
        bag.resize(static_cast<std::size_t>(end), static_cast<std::uint8_t>(i));
    }
    Random(seed).Shuffle(bag);
    return bag;
}

std::vector<ItemWeight> ItemWeight::ReplaceWeights(const std::vector<ItemWeight>& old,
                                                   const std::vector<ItemWeight>& next) {
    std::vector<ItemWeight> merged;
    for (auto& entry : old)
        if (!Holds(next, entry.Uid, &ItemWeight::Uid)) merged.push_back(entry);
    for (auto& entry : next)
        if (entry.WeightCurrent() != 0) merged.push_back(entry);
    return merged;
}

int AmountRange::Range() { return value_ = Random::Shared().Between(Min, Max); }
