// What saves contain of the market: its slots and timers, and the lottery cards that the player has turned over today.
#pragma once
#include "profile/saved_part.h"
#include "trade/market.h"

struct MarketSaveItem {  // A slot of the market.
    int Index = 0;       // MarketItem::Uid.
    int ItemIndex = -1;  // Index in the slot's list of offers.
    MarketItemState State = MarketItemState::Lock;
    int Piece = -1;  // Piece type. -1 if the slot sells a currency.
    int Amount = 0, Capacity = -1;
    std::string Serialize() const;  // For example "3,1,1,1001204,5,2".
    bool Deserialize(std::string_view text);
};

struct LotterySaveItem {  // A card that has been turned over.
    int Index = 0;
    std::vector<CurrencyPair> Rewards;
    // For example "2,40:10,10:25,": the card's index, then ids and amounts of currencies.
    std::string Serialize() const;
    bool Deserialize(std::string_view text);
};

struct MarketSaveComponent : SavedPart<MarketSaveComponent> {
    std::vector<MarketSaveItem> Slots;
    std::string ResetMarketStartTime;  // In Unix seconds.
    // When the player last claimed free energy: seconds since 1970 in local time, not in UTC.
    std::int64_t FreeEnergyClaimTime = 0;
    bool FirstEnergyClaimed = false;
    // When all lottery cards were last closed, also in local time. 0: never.
    std::int64_t EnergyLotteryResetTime = 0;
    std::vector<LotterySaveItem> Lottrery;

    void CheckLottery();  // Closes all cards again if a day has passed.
    void Describe(Members& m) override;
    void Collect() override;
};
