// The energy lottery: twelve closed cards. Whenever free energy is available, the player may turn over one card. The
// reward is drawn at that moment. Players with little energy are more likely to win energy.
#pragma once
#include "core/currency_pair.h"
#include "core/game_data.h"
#include "engine/base/later.h"

// A possible reward of a card.
struct LotteryDef {
    bool IsMain = false;      // If false, this can only be the second reward of a card.
    bool IsNeedMore = false;  // If true, the card also gives a second reward.
    bool IsFirst = false;     // If true, this is the reward of the player's very first card.
    int Counter = 0;          // How often the player can win this per day.
    CurrencyPair Reward;
    std::vector<int> Weights;  // The chance to win this, for each range of the player's energy, lowest range first.
    void Describe(Members& m);
};

class LotteryDataManager : public Component<LotteryDataManager, DataManager> {
public:
    static constexpr int kBoxes = 12;
    void Reload() override;
    std::vector<CurrencyPair> GetRewards() const;  // Draws the rewards of one card.
    CurrencyPair GetMaxEnergy() const;

private:
    std::vector<LotteryDef> defs_;
};

struct EnergyLottery {  // Opens the lottery's window.
    static constexpr auto kWindow = "EnergyLotteryWindow";
    Later<> OnClick = {};  // Called once, when the player turns over a card.
};
