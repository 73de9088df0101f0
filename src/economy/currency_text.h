// Prices and rewards as players read them: icon and number.
#pragma once
#include "core/currency_pair.h"

struct CurrencyText {
    static std::string Icon(std::string_view currency);  // the name of its picture; a piece's is its own name
    static std::string Of(const CurrencyPair& pair);     // "<sprite name=icon_Coins>25"
    static std::string Of(const std::vector<CurrencyPair>& pairs, std::string_view between = " ");
    // "3/5", in green once there is enough; of that, no more than two digits are told where room is short: "99+/5".
    static std::string PartOf(int there, int wanted, bool is_short = false);
    static std::string Icons(const std::vector<CurrencyPair>& pairs, std::string_view between = "");  // each so often
};
