// The player's level: what the next one costs, what comes with it, and what trees, chests and orders give meanwhile.
#pragma once
#include "core/sequence.h"
#include "economy/currency_helper.h"

struct LevelsDef {
    int Index = 0;
    CurrencyPair Price;                                                     // of the next level, in experience
    std::vector<CurrencyPair> Rewards;                                      // for reaching it
    std::vector<ItemWeight> PieceWeights, OrdersWeights, ResourcesWeights;  // on top of those of the levels before
    std::vector<ItemWeight> HardOrders;                                     // of level 1 only: come before any other
    int OrdersDelay = 0;                                                    // seconds between two
    void Describe(Members& m);
};

class LevelsDataManager : public Component<LevelsDataManager, SequenceData> {
public:
    void Reload() override;

    int Level() const;
    const LevelsDef& Row(int level) const;                     // the last one for higher levels
    const LevelsDef& Current() const { return Row(Level()); }  // an empty one without a table
    int Price() const { return Current().Price.Amount; }
    std::int64_t PriceOf(std::int64_t from, std::int64_t to) const;  // of all levels between
    std::vector<std::string> NewDishes() const;                      // that the next level brings
    int LevelOfDish(std::string_view dish) const;                    // that brings it; -1: none does
    bool CanRise() const;
    // Pays for the next level and gives what comes with it, a larger tank of energy too. None, and nothing happens,
    // without the experience.
    std::shared_ptr<Earned> Rise();
    Signal<> OnRaised;

private:
    void UpdateSequence();
    std::vector<LevelsDef> levels_;
};
