// Weighted tables: what chests, trees, mines and orders give is drawn from lists of ItemWeight.
#pragma once
#include "core/record.h"

// Which piece type a name in a table stands for, -1 for what is no piece; and whether it can be given to the player.
// The table of piece types answers once it is read (it sets these); core knows no pieces.
struct PieceNames {
    static inline int (*Parse)(std::string_view name) = [](std::string_view) { return -1; };
    static inline bool (*CanBeGiven)(std::string_view name) = [](std::string_view) { return false; };
};

struct ItemWeight {
    std::string Uid;  // a piece type's abbreviation or a currency's name
    int Weight = 0;
    int WeightAlternative = 0;  // counts in place of Weight once IsAlternative is set
    bool IsAlternative = false;

    int WeightCurrent() const { return IsAlternative ? WeightAlternative : Weight; }
    int Piece() const { return PieceNames::Parse(Uid); }

    void Describe(Members& m) {
        m("Uid", Uid)("Weight", Weight)("WeightAlternative", WeightAlternative)("IsAlternative", IsAlternative);
    }
    friend bool operator==(const ItemWeight&, const ItemWeight&) = default;

    // One entry, by weight; the lightest has one chance more than its weight. Sorts the list, lightest first.
    static const ItemWeight* GetRandomItem(std::vector<ItemWeight>& weights);
    // The same with exact chances: an entry of weight 0 is never drawn from a list of several.
    static const ItemWeight* GetRandomItemLottery(std::vector<ItemWeight>& weights);
    static int GetRandomItemIndex(std::vector<ItemWeight>& weights);  // in the list as it is then sorted; -1: none

    // Each index as often as its weight says, shuffled by the seed: the same for ever.
    static std::vector<std::uint8_t> GetRandomSequence(const std::vector<ItemWeight>& weights, int seed);
    // `next` on top of `old`: replaces entries of the same name, and takes them out by a weight of 0.
    static std::vector<ItemWeight> ReplaceWeights(const std::vector<ItemWeight>& old,
                                                  const std::vector<ItemWeight>& next);
};

struct AmountRange {
    int Min = 0, Max = 0;  // both possible

    int Range();                                             // draws anew
    int Value() { return value_ == -1 ? Range() : value_; }  // the amount drawn last
    bool IsActive() const { return Min >= 0 && Max > 0; }
    void Describe(Members& m) { m("Min", Min)("Max", Max); }

private:
    int value_ = -1;
};
