// Opens the shop that sells a missing currency. Implements IShops (economy/currency_helper.h).
#pragma once
#include "economy/currency_helper.h"

class Shops : public IShops {
public:
    bool Offer(const CurrencyPair& missing, Later<> on_bought) override;
};
