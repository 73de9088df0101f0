// The player's level: the experience that the next level costs, its rewards, and the seeds, fruit and dishes that are
// available at each level.
#pragma once
#include "core/sequence.h"
#include "economy/currency_helper.h"

struct LevelsDef {
    int Index = 0;
    CurrencyPair Price;                 // The experience that the next level costs.
    std::vector<CurrencyPair> Rewards;  // The rewards for reaching the next level.
    // Seeds, dishes and fruit. The file only has the changes from one level to the next; Reload() completes each row.
    std::vector<ItemWeight> PieceWeights, OrdersWeights, ResourcesWeights;
    std::vector<ItemWeight> HardOrders;  // The first orders of a new game. Empty in all levels but the first.
    int OrdersDelay = 0;                 // Seconds between two orders of a customer.
    void Describe(Members& m);
};

class LevelsDataManager : public Component<LevelsDataManager, SequenceData> {
public:
    void Reload() override;

    int Level() const;
    const LevelsDef& Row(int level) const;                     // Levels beyond the table use its last row.
    const LevelsDef& Current() const { return Row(Level()); }  // Empty if the table can't be loaded.
    int Price() const { return Current().Price.Amount; }
    // The experience that the player needs to get from level `from` to level `to`.
    std::int64_t PriceOf(std::int64_t from, std::int64_t to) const;
    std::vector<std::string> NewDishes() const;    // Dishes that become available with the next level.
    int LevelOfDish(std::string_view dish) const;  // The level that adds this dish, -1 if none.
    bool CanLevelUp() const;
    // Raises the player's level: takes the experience, grants the rewards and increases the energy limit by 1. Returns
    // null, and changes nothing, if the player has too little experience.
    std::shared_ptr<EarnedRewards> LevelUp();
    Signal<> OnLevelUp;

private:
    void UpdateSequence();
    std::vector<LevelsDef> levels_;
};
