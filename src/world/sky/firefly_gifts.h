// Gifts that fireflies bring for a video. The player picks one, and gets it once she has watched it. Who draws them is
// built far above (monetization/); while nobody does, none of these fireflies comes.
#pragma once
#include "core/currency_pair.h"
#include "core/service.h"

struct FireflyGift {
    CurrencyPair Reward;
    std::string Description;  // the key of its text
};

class IFireflyGifts : public Object {
public:
    virtual std::vector<FireflyGift> Current() = 0;  // the same until one is taken
    virtual void Forget() = 0;                       // the next ones are drawn anew
};
class FireflyGiftsService : public QvService<IFireflyGifts> {};

struct FireflyOffer {
    static constexpr auto kWindow = "FireflyAdWindow";
    std::vector<FireflyGift> Gifts;
    Later<> OnRewarded;  // the video was watched; the gift comes right after
    Later<> OnClosed;
};
