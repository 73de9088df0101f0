// Chooses goods for the market: only pieces that the player knows, and if possible none that a similar slot already
// offers.
#pragma once
#include "trade/market.h"

// Returns the name of a piece or currency. Empty if there is nothing suitable.
std::string ChooseGoods(const MarketDef& def);
