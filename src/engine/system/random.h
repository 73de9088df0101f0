// Random: the game's random number generator. The same seed must always give the same numbers, on all devices and in
// all versions of the game: saves store only the seed, and the game generates the same numbers from it again. Never
// change the results.
#pragma once
#include <array>
#include <cstdint>
#include <utility>

class Random {
public:
    Random();  // With a random seed.
    explicit Random(std::int32_t seed);

    double Part();                   // At least 0, less than 1.
    int Below(int end);              // 0 to end - 1. 0 if `end` is 0 or less.
    int Range(int from, int end);    // `from` to end - 1. `from` if `end` isn't larger.
    int Between(int low, int high);  // `low` to `high`, including both.
    float Float(float low, float high);
    template <class List>
    auto& OneOf(List& list) {  // The list must not be empty.
        return list[static_cast<std::size_t>(Below(static_cast<int>(std::size(list))))];
    }
    template <class List>
    void Shuffle(List& list) {
        for (auto n = static_cast<int>(std::size(list)); n > 1;) {
            const int k = Below(n--);
            using std::swap;
            swap(list[k], list[n]);
        }
    }

    // A generator with a random seed, for numbers that never have to be repeated.
    static Random& Shared();

private:
    std::int32_t Next();                   // 0 to 2^31 - 2.
    std::array<std::int32_t, 56> past_{};  // The last 55 numbers; [0] is unused.
    int at_ = 0, behind_ = 21;
};
