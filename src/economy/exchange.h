// Data for windows in which the player exchanges something.
#pragma once
#include <optional>
#include "core/currency_pair.h"
#include "engine/base/geometry.h"
#include "engine/base/later.h"

// Sells everything that is missing for a task, such as the ingredients of an order, for one price.
struct Exchange {
    static constexpr auto kWindow = "ExchangeWindow";
    std::vector<CurrencyPair> Products = {};
    std::optional<CurrencyPair> Price = {};  // Null if the products can't be bought.
    // Called after the window has closed, if the player has chosen to buy. Must take the price and continue the task.
    Later<> OnBuy = {};
    // Shows the player where to find the products. Null: the window does this itself.
    Later<> OnFind = {};
};

// Exchanges `Price` for `Product`, such as all fruit of one kind for coins.
struct Conversion {
    static constexpr auto kWindow = "ConvertWindow";
    CurrencyPair Price = {}, Product = {};
    Vec2 From = {};  // Point of the screen from which the product flies.
    Later<> OnConverted = {};
    // Called if the player closes the window without exchanging anything.
    Later<> OnCancel = {};
};
