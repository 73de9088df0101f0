// The tables of events: what their steps cost and give, and what brings their tokens.
#pragma once
#include "core/currency_pair.h"
#include "core/event_games.h"
#include "core/game_data.h"

struct EventGameStepDef {
    std::vector<CurrencyPair> Prices;                // the first one: tokens
    CurrencyPair StepRewards;                        // paid at once
    std::vector<CurrencyPair> SourceNormalRewards;   // the gift that waits in the window, see NormalRewards
    CurrencyPair NormalRewardsPrice;                 // for a step that was nearly reached
    std::vector<CurrencyPair> SourcePremiumRewards;  // shown, but nobody can have them yet

    bool IsNormalClaimed = false, IsPremiumClaimed = false;  // by this player

    std::vector<CurrencyPair> NormalRewards() const;  // keeper's chests are those of the season while one runs
    std::vector<CurrencyPair> PremiumRewards() const;
    bool IsNormalIgnored() const { return SourceNormalRewards.empty(); }
    bool IsNormalIgnoredOrClaimed() const { return IsNormalIgnored() || IsNormalClaimed; }
    void Describe(Members& m);
};

struct WorkshopOrder {
    std::string Uid;                         // what it makes
    int Index = -1;                          // among all that it knows
    int Delay = 0;                           // seconds
    std::vector<CurrencyPair> CreatePrices;  // of lamplight, and of pieces
    void Describe(Members& m) { m("Uid", Uid)("Delay", Delay)("CreatePrices", CreatePrices); }
    int Lamplight() const;
};

class EventGameDataManager : public Component<EventGameDataManager, DataManager> {
public:
    const std::vector<EventGameStepDef>& Steps(EventGameType type) const;
    // What a piece is worth while the event runs: a finished building, an opened chest, a dish. None: nothing.
    const CurrencyPair* RewardOf(EventGameType type, int piece) const;
    std::vector<int> Rewarded(EventGameType type) const;  // all such pieces

    const std::vector<WorkshopOrder>& WorkshopOrders() const { return orders_; }

    // Of short events.
    float EnergyIncreaseRefillRateFactor = 0, BuildingDelayModifier = 0, ShortenHarvestTimeFactor = 0;
    int TimersPriceModifier = 0;

    // A keeper's chest becomes the season's while one runs, and a casket of portraits a keeper's once all are awake.
    static std::string ReplaceUid(const std::string& piece);

    void Reload() override;

private:
    OrderedMap<int, std::vector<EventGameStepDef>> steps_;  // by type
    OrderedMap<int, OrderedMap<int, CurrencyPair>> rewards_;
    std::vector<WorkshopOrder> orders_;
};
