// What the market has today: pieces that the player knows, and that are not in the next slot, too.
#pragma once
#include "trade/market.h"

// A piece or a currency; empty when there is nothing of the kind.
std::string ChooseGoods(const MarketDef& def);
