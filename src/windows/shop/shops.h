// What a shortage leads to: the shop that sells what is missing.
#pragma once
#include "economy/currency_helper.h"

class Shops : public IShops {
public:
    bool Offer(const CurrencyPair& missing, Later<> on_bought) override;
};
