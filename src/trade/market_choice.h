// Chooses goods for the market. Offers only pieces that the player knows and, if possible, no piece that a similar slot
// already offers.
#pragma once
#include "trade/market.h"

// Returns the name of a piece or currency. Empty if there is nothing suitable.
std::string ChooseGoods(const MarketDef& def);
