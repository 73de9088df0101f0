// Prices and rewards as texts for labels: icon and number.
#pragma once
#include "core/currency_pair.h"

struct CurrencyText {
    static std::string Icon(std::string_view currency);  // Picture name. `currency` can also be a piece type.
    static std::string Of(const CurrencyPair& pair);     // For example "<sprite name=icon_Coins>25".
    static std::string Of(const std::vector<CurrencyPair>& pairs, std::string_view between = " ");
    // For example "3/5": the player has 3 and needs 5. The first number is green if the player has enough, otherwise
    // red. If `is_short` is true and the player has enough, a first number above 99 is shown as "99+".
    static std::string PartOf(int there, int wanted, bool is_short = false);
    // Repeats each icon as often as its amount says, without numbers.
    static std::string Icons(const std::vector<CurrencyPair>& pairs, std::string_view between = "");
};
