// Weighted lists. The contents of chests, trees, mines and orders are drawn at random from lists of ItemWeight.
#pragma once
#include "core/record.h"

// Parse returns the piece type for a name, or -1 if there is none. CanBeGiven returns true if the player can receive
// such a piece. Both are set when the table of piece types is loaded, because the module core doesn't know pieces.
struct PieceNames {
    static inline int (*Parse)(std::string_view name) = [](std::string_view) { return -1; };
    static inline bool (*CanBeGiven)(std::string_view name) = [](std::string_view) { return false; };
};

struct ItemWeight {
    std::string Uid;  // The abbreviation of a piece type, or the name of a currency.
    int Weight = 0;
    int WeightAlternative = 0;  // Used instead of Weight if IsAlternative is set.
    bool IsAlternative = false;

    int WeightCurrent() const { return IsAlternative ? WeightAlternative : Weight; }
    int Piece() const { return PieceNames::Parse(Uid); }

    void Describe(Members& m) {
        m("Uid", Uid)("Weight", Weight)("WeightAlternative", WeightAlternative)("IsAlternative", IsAlternative);
    }
    friend bool operator==(const ItemWeight&, const ItemWeight&) = default;

    // Draws an entry by weight. The lightest entry has a slightly higher chance, as if its weight were 1 higher. Sorts
    // the list, lightest first. Null if the list is empty.
    static const ItemWeight* GetRandomItem(std::vector<ItemWeight>& weights);
    // Like GetRandomItem, but with exact chances: in a list of several entries, those of weight 0 are never drawn. Null
    // also if all of them have weight 0.
    static const ItemWeight* GetRandomItemLottery(std::vector<ItemWeight>& weights);
    // Like GetRandomItem, but returns the index in the sorted list. -1 if the list is empty.
    static int GetRandomItemIndex(std::vector<ItemWeight>& weights);

    // A shuffled list of indices, in which each index occurs as often as its weight. The same seed always gives the
    // same list.
    static std::vector<std::uint8_t> GetRandomSequence(const std::vector<ItemWeight>& weights, int seed);
    // Returns the entries of both lists. If both lists have an entry of the same name, only the one from `next` is
    // used. Entries of `next` with weight 0 are left out, so they only remove the old entry.
    static std::vector<ItemWeight> ReplaceWeights(const std::vector<ItemWeight>& old,
                                                  const std::vector<ItemWeight>& next);
};

struct AmountRange {
    int Min = 0, Max = 0;  // Both inclusive.

    int Range();                                             // Draws a new amount.
    int Value() { return value_ == -1 ? Range() : value_; }  // The last amount drawn. Draws one if there is none yet.
    bool IsActive() const { return Min >= 0 && Max > 0; }
    void Describe(Members& m) { m("Min", Min)("Max", Max); }

private:
    int value_ = -1;
};
