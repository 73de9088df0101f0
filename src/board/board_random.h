// Random numbers with a fixed seed: every run draws the same ones. Only tests use this component; the game itself uses
// Random::Shared().
#pragma once
#include "core/entity.h"
#include "engine/system/random.h"

class BoardRandomComponent : public Component<BoardRandomComponent> {
public:
    void SetSeed(int seed) { random_ = Random(seed); }
    int GetRandom(int from, int to) { return random_.Range(from, to); }
    // Returns a random key by weight. If all weights are 0, returns a number from `from` to `to` - 1.
    int GetRandom(int from, int to, const OrderedMap<int, int>& weights);

private:
    Random random_{1000};
};
