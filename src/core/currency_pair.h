// A price or a reward: so much of a currency, or so many pieces of a type.
#pragma once
#include "core/record.h"

struct CurrencyPair {
    std::string Currency;  // a currency's name, or a piece type's abbreviation or id
    int Amount = 0;

    CurrencyPair() = default;
    CurrencyPair(std::string_view currency, int amount) : Currency(currency), Amount(amount) {}

    CurrencyPair Copy(int add = 0) const { return {Currency, Amount + add}; }
    void Describe(Members& m) { m("Currency", Currency)("Amount", Amount); }
    friend bool operator==(const CurrencyPair&, const CurrencyPair&) = default;
};
