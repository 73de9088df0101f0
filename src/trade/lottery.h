// The energy lottery: twelve boxes, of which the player may open one whenever there is free energy. What it holds is
// drawn then: the fewer points of energy she has, the likelier is energy.
#pragma once
#include "core/currency_pair.h"
#include "core/game_data.h"
#include "engine/base/later.h"

struct LotteryDef {
    bool IsMain = false;      // else it only comes on top of one that needs more
    bool IsNeedMore = false;  // another one comes with it
    bool IsFirst = false;     // what the very first box holds
    int Counter = 0;          // how often a day
    CurrencyPair Reward;
    std::vector<int> Weights;  // by how much energy there is, little first
    void Describe(Members& m);
};

class LotteryDataManager : public Component<LotteryDataManager, DataManager> {
public:
    static constexpr int kBoxes = 12;
    void Reload() override;
    std::vector<CurrencyPair> GetRewards() const;  // of a box that is opened now
    CurrencyPair GetMaxEnergy() const;

private:
    std::vector<LotteryDef> defs_;
};

struct EnergyLottery {  // its window
    static constexpr auto kWindow = "EnergyLotteryWindow";
    Later<> OnClick = {};  // a box is being opened: once
};
