#include "engine/system/random.h"
#include <cstdlib>
#include <limits>
#include <random>

namespace {
constexpr std::int32_t kTop = std::numeric_limits<std::int32_t>::max();

// a - b, plus kTop if negative. With large seeds, this overflows 32 bits. Don't correct it: the results would change.
std::int32_t Subtract(std::int32_t a, std::int32_t b) {
    const auto d = static_cast<std::int32_t>(static_cast<std::uint32_t>(a) - static_cast<std::uint32_t>(b));
    return d < 0 ? d + kTop : d;
}
}  // namespace

Random::Random() : Random(static_cast<std::int32_t>(std::random_device{}())) {}

// Knuth's subtractive generator: each number is the difference between two of the last 55 numbers.
Random::Random(std::int32_t seed) {
    std::int32_t last = 161803398 - (seed == std::numeric_limits<std::int32_t>::min() ? kTop : std::abs(seed));
    std::int32_t next = 1;
    past_[55] = last;
    for (int i = 1; i < 55; ++i) {
        const int place = 21 * i % 55;
        past_[place] = next;
        next = Subtract(last, next);
        last = past_[place];
    }
    for (int round = 0; round < 4; ++round)
        for (int i = 1; i < 56; ++i) past_[i] = Subtract(past_[i], past_[1 + (i + 30) % 55]);
}

std::int32_t Random::Next() {
    if (++at_ == 56) at_ = 1;
    if (++behind_ == 56) behind_ = 1;
    const std::int32_t n = Subtract(past_[at_], past_[behind_]);
    return past_[at_] = n == kTop ? n - 1 : n;
}

double Random::Part() { return Next() * (1.0 / kTop); }

int Random::Below(int end) { return end > 0 ? static_cast<int>(Part() * end) : 0; }

int Random::Range(int from, int end) {
    if (end <= from) return from;
    const std::int64_t width = static_cast<std::int64_t>(end) - from;
    return static_cast<int>(from + static_cast<std::int64_t>(Part() * static_cast<double>(width)));
}

int Random::Between(int low, int high) {
    if (high <= low) return low;
    const std::int64_t width = static_cast<std::int64_t>(high) - low + 1;
    return static_cast<int>(low + static_cast<std::int64_t>(Part() * static_cast<double>(width)));
}

float Random::Float(float low, float high) {
    return static_cast<float>(low + (static_cast<double>(high) - low) * Part());
}

Random& Random::Shared() {
    static Random shared;
    return shared;
}
