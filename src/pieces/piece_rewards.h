// Earned pieces go into an air ship of the island that is played.
#pragma once
#include "economy/currency_helper.h"

class PieceRewards : public IPieceRewards {
public:
    void Keep(const std::vector<CurrencyPair>& pieces) override;
};
