// The tables of events from content/events.tsv: stages with their prices and rewards, rewards for pieces, the orders of
// the workshop, and the values that short events change.
#pragma once
#include "core/currency_pair.h"
#include "core/event_games.h"
#include "core/game_data.h"

// One stage of an event.
struct EventGameStepDef {
    std::vector<CurrencyPair> Prices;                // Tokens that the stage costs. Only the first entry is used.
    CurrencyPair StepRewards;                        // Granted as soon as the stage is reached.
    std::vector<CurrencyPair> SourceNormalRewards;   // The stage's gift, before NormalRewards() replaces its chests.
    CurrencyPair NormalRewardsPrice;                 // Price of the stage after the event's time is up.
    std::vector<CurrencyPair> SourcePremiumRewards;  // Shown in the event's window, but players can't get these yet.

    bool IsNormalClaimed = false, IsPremiumClaimed = false;  // True once the player has collected the gift.

    // The gift that the player collects in the event's window. Its chests may be replaced, see ReplaceUid().
    std::vector<CurrencyPair> NormalRewards() const;
    std::vector<CurrencyPair> PremiumRewards() const;
    // True if the stage has no gift.
    bool IsNormalIgnored() const { return SourceNormalRewards.empty(); }
    bool IsNormalIgnoredOrClaimed() const { return IsNormalIgnored() || IsNormalClaimed; }
    void Describe(Members& m);
};

struct WorkshopOrder {
    std::string Uid;                         // The piece that the workshop makes.
    int Index = -1;                          // Line in the table, from 0.
    int Delay = 0;                           // How long the workshop needs, in seconds.
    std::vector<CurrencyPair> CreatePrices;  // Lamplight and pieces.
    void Describe(Members& m) { m("Uid", Uid)("Delay", Delay)("CreatePrices", CreatePrices); }
    int Lamplight() const;
};

class EventGameDataManager : public Component<EventGameDataManager, DataManager> {
public:
    const std::vector<EventGameStepDef>& Steps(EventGameType type) const;
    // Reward of the event for this piece, such as tokens for a finished building, an opened chest or a dish. Null if
    // there is none.
    const CurrencyPair* RewardOf(EventGameType type, int piece) const;
    std::vector<int> RewardedPieces(EventGameType type) const;

    const std::vector<WorkshopOrder>& WorkshopOrders() const { return orders_; }

    // Values for EventRules (core/event_games.h). Each one applies while its short event runs.
    float EnergyIncreaseRefillRateFactor = 0, BuildingDelayModifier = 0, ShortenHarvestTimeFactor = 0;
    int TimersPriceModifier = 0;

    // Returns the piece that the player gets instead of `piece`. While a season runs, its chests replace keeper's
    // chests. Once all islanders are awake, keeper's chests replace caskets of portraits.
    static std::string ReplaceUid(const std::string& piece);

    void Reload() override;

private:
    OrderedMap<int, std::vector<EventGameStepDef>> steps_;  // By event type.
    OrderedMap<int, OrderedMap<int, CurrencyPair>> rewards_;
    std::vector<WorkshopOrder> orders_;
};
