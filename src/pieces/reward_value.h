// What rewards are worth, and how they are written.
#pragma once
#include "core/currency_pair.h"

struct RewardValue {
    // Of all that can be sold for coins, or bought with crystals; the rest counts nothing.
    static int InCoins(const std::vector<CurrencyPair>& rewards);
    static int InCrystals(const std::vector<CurrencyPair>& rewards);

    // Icons and numbers. Pieces that hold money or light show what they hold.
    static std::string Text(const std::vector<CurrencyPair>& rewards, std::string_view between = " ");

    // The fewest pieces that hold so much of a currency; what is less than the smallest holds is left out.
    static std::vector<CurrencyPair> AsPieces(const CurrencyPair& amount);
};
