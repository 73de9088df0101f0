// Windows in which the player trades one thing of hers for another.
#pragma once
#include <optional>
#include "core/currency_pair.h"
#include "engine/base/geometry.h"
#include "engine/base/later.h"

struct Exchange {  // what is missing for something, to be bought all at once
    static constexpr auto kWindow = "ExchangeWindow";
    std::vector<CurrencyPair> Products = {};
    std::optional<CurrencyPair> Price = {};  // none: it can't be bought
    Later<> OnBuy = {};                      // pays and goes on; once the window has gone
    Later<> OnFind = {};                     // leads her to it instead
};

struct Conversion {  // all that she has of one thing into another
    static constexpr auto kWindow = "ConvertWindow";
    CurrencyPair Price = {}, Product = {};
    Vec2 From = {};  // on the screen: where the product flies from
    Later<> OnConverted = {};
    Later<> OnCancel = {};  // closed without it
};
