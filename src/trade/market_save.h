// What is kept of the market: its goods, its clock, and the boxes of the energy lottery that were opened today.
#pragma once
#include "profile/saved_part.h"
#include "trade/market.h"

struct MarketSaveItem {  // a slot
    int Index = 0;       // its Uid
    int ItemIndex = -1;  // which of its goods
    MarketItemState State = MarketItemState::Lock;
    int Piece = -1;  // -1: a currency
    int Amount = 0, Capacity = -1;
    std::string Serialize() const;  // "3,1,1,1001204,5,2"
    bool Deserialize(std::string_view text);
};

struct LotterySaveItem {  // an opened box
    int Index = 0;
    std::vector<CurrencyPair> Rewards;
    std::string Serialize() const;  // "2,40:10,10:25,": currencies by their numbers
    bool Deserialize(std::string_view text);
};

struct MarketSaveComponent : SavedPart<MarketSaveComponent> {
    std::vector<MarketSaveItem> Slots;
    std::string ResetMarketStartTime;  // unix seconds
    std::int64_t FreeEnergyClaimTime = 0;
    bool FirstEnergyClaimed = false;
    std::int64_t EnergyLotteryResetTime = 0;  // when its day began; 0: never
    std::vector<LotterySaveItem> Lottrery;

    void CheckLottery();  // a day later all boxes are closed again
    void Describe(Members& m) override;
    void Collect() override;
};
