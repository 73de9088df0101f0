// The stages of an event. Each costs tokens, pays something as soon as there are enough of them, and puts a gift into
// the window of the event, where the player takes it. What is paid, got and taken changes in one call, so that no end
// of the program falls between. Pieces won on another island wait for the player at home.
#pragma once
#include "core/currency_pair.h"
#include "core/entity.h"

class EventGame;

class EventStages : public Component<EventStages> {  // of the board logic: buys them as tokens arrive
public:
    struct Gift {
        int Stage;  // from 0
        std::vector<CurrencyPair> Rewards;
    };
    static bool IsAnyGiftWaiting(const EventGame& event);
    static std::vector<Gift> TakeGifts(EventGame& event);
    // All that she has earned by now, by air ship: nobody can open its window any more.
    static void SendGifts(EventGame& event);

    // Time is up: offers the stage that she was at. False when there is nothing to offer.
    static bool OfferMissed(EventGame& event);

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    static void BuyAll(EventGame& event);
    static inline bool buys_ = false;
};
