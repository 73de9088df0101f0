// Chooses goods for the market. Some slots always offer the piece or currency that the table names. For the others,
// chooses a piece that the player knows and, if possible, none that a similar slot already offers.
#pragma once
#include "trade/market.h"

// Returns the name of a piece or currency. Empty if there is nothing suitable.
std::string ChooseGoods(const MarketDef& def);
