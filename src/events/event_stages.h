// The stages of an event. A stage is reached as soon as the player has enough tokens: they are spent, except for the
// last stage, and the player gets a reward at once. Most stages also have a gift, which the player collects in the
// event's window. Pieces that are collected on an event's island wait for the player on the main island.
//
// Payment and reward are booked in the same call, so a save never contains only one of them.
#pragma once
#include "core/currency_pair.h"
#include "core/entity.h"

class EventGame;

// Component of the board logic. Checks for new stages whenever the number of tokens changes.
class EventStages : public Component<EventStages> {
public:
    struct Gift {
        int Stage;  // From 0.
        std::vector<CurrencyPair> Rewards;
    };
    static bool IsAnyGiftWaiting(const EventGame& event);
    static std::vector<Gift> TakeGifts(EventGame& event);
    // Gives the player all earned gifts, pieces by air ship. Call when the event's window can't be opened any more.
    static void SendGifts(EventGame& event);

    // Offers the next stage for a price. Call when the event's time is up. Returns false if there is nothing to offer.
    static bool OfferMissed(EventGame& event);

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    static void BuyAll(EventGame& event);
    static inline bool is_buying_ = false;
};
