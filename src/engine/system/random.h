// Random: the one generator of the game. A seed gives the same numbers, picks and shuffles for ever and on every
// device, because saves rebuild what was drawn from its seed. Never change what comes out of it.
#pragma once
#include <array>
#include <cstdint>
#include <utility>

class Random {
public:
    Random();  // a different one each time
    explicit Random(std::int32_t seed);

    double Part();                       // 0 <= x < 1
    int Below(int end);                  // 0 to end - 1; 0 when there is nothing to choose from
    int Range(int from, int end);        // from to end - 1; `from` when there is nothing to choose from
    int Between(int low, int high);      // low to high, both possible
    float Float(float low, float high);  // anywhere between them
    template <class List>
    auto& OneOf(List& list) {  // not of an empty one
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

    static Random& Shared();  // for all that need not be drawn again

private:
    std::int32_t Next();                   // 0 to 2^31 - 2
    std::array<std::int32_t, 56> past_{};  // [0] is unused
    int at_ = 0, behind_ = 21;
};
