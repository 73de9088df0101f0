// Gifts that some fireflies offer for a video ad: the player picks one, watches the ad, and gets the gift. Implemented
// by AdGifts (monetization/ad_gifts.h). Without this service, there are no fireflies with gifts.
#pragma once
#include "core/currency_pair.h"
#include "core/service.h"

struct FireflyGift {
    CurrencyPair Reward;
    std::string Description;  // Key of the text.
};

class IFireflyGifts : public Object {
public:
    virtual std::vector<FireflyGift> Current() = 0;  // The same gifts until one is taken, or an islander wakes up.
    virtual void Forget() = 0;                       // Call when a gift was taken: Current() then returns new gifts.
};
class FireflyGiftsService : public QvService<IFireflyGifts> {};

struct FireflyOffer {
    static constexpr auto kWindow = "FireflyAdWindow";
    std::vector<FireflyGift> Gifts;
    Later<> OnRewarded;  // Called when the ad was watched, just before the player gets the gift.
    Later<> OnClosed;
};
