// The board's own luck: every run starts with the same draws.
#pragma once
#include "core/entity.h"
#include "engine/system/random.h"

class BoardRandomComponent : public Component<BoardRandomComponent> {
public:
    void SetSeed(int seed) { random_ = Random(seed); }
    int GetRandom(int from, int to) { return random_.Range(from, to); }
    // A key by its weight; one in [from, to) when nothing weighs anything.
    int GetRandom(int from, int to, const OrderedMap<int, int>& weights);

private:
    Random random_{1000};
};
