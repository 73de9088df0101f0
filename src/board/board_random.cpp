#include "board/board_random.h"
#include <numeric>

int BoardRandomComponent::GetRandom(int from, int to, const OrderedMap<int, int>& weights) {
    const int sum =
        std::accumulate(weights.begin(), weights.end(), 0, [](int s, auto& entry) { return s + entry.second; });
    int drawn = random_.Between(1, sum);
    // Draw this number even if it isn't needed. Otherwise, the weights would change the random numbers that follow.
    const int fallback = GetRandom(from, to);
    for (const auto& [key, weight] : weights) {
        if (drawn > 0 && drawn <= weight) return key;
        drawn -= weight;
    }
    return fallback;
}
