// What fireflies bring for a video: one thing of each group in configs/advertising.data. A chest, a piece, a fruit or a
// part of a portrait stands for one that is of use now.
#pragma once
#include "core/game_data.h"
#include "world/sky/firefly_gifts.h"

struct AdDef {
    int Uid = 0;  // of its group
    std::string Description;
    CurrencyPair Reward;
    void Describe(Members& m) { m("Uid", Uid)("Description", Description)("Reward", Reward); }
};

class AdGifts : public IFireflyGifts {
public:
    AdGifts();
    std::vector<FireflyGift> Current() override;
    void Forget() override { current_.clear(); }

private:
    OrderedMap<int, std::vector<AdDef>> groups_;
    std::vector<FireflyGift> current_;
    std::size_t asleep_ = 0;  // islanders when they were drawn: another one needs another portrait
};
