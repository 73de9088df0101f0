// Draws the gifts that fireflies offer for a video ad: one from each group in configs/advertising.data. If the table
// names a chest, a piece, a fruit or a part of a portrait, the player gets one of the same kind that is useful to them
// now.
#pragma once
#include "core/game_data.h"
#include "world/sky/firefly_gifts.h"

struct AdDef {
    int Uid = 0;  // The group's id.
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
    // Number of sleeping islanders when `current_` was drawn. If the number has changed, new gifts are drawn, because
    // the player needs parts of other portraits.
    std::size_t asleep_ = 0;
};
