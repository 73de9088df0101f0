// The value of rewards in coins or crystals, and their text.
#pragma once
#include "core/currency_pair.h"

struct RewardValue {
    // The total value of the rewards. Rewards that have no price count as 0.
    static int InCoins(const std::vector<CurrencyPair>& rewards);
    static int InCrystals(const std::vector<CurrencyPair>& rewards);

    // Icons and amounts, for labels. Pieces that hold a currency are shown as that currency.
    static std::string Text(const std::vector<CurrencyPair>& rewards, std::string_view between = " ");

    // The fewest pieces that together hold this amount of a currency. A remainder too small for any piece is dropped.
    static std::vector<CurrencyPair> AsPieces(const CurrencyPair& amount);
};
