// A price or a reward: an amount of a currency, or a number of pieces of one type.
#pragma once
#include "core/record.h"

struct CurrencyPair {
    std::string Currency;  // The name of a currency, or the abbreviation or id of a piece type.
    int Amount = 0;

    CurrencyPair() = default;
    CurrencyPair(std::string_view currency, int amount) : Currency(currency), Amount(amount) {}

    CurrencyPair Copy(int add = 0) const { return {Currency, Amount + add}; }
    void Describe(Members& m) { m("Currency", Currency)("Amount", Amount); }
    friend bool operator==(const CurrencyPair&, const CurrencyPair&) = default;
};
