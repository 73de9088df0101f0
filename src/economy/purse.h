// The player's balances, and the one road by which they change: something is had for a price, all of it or nothing.
// That is booked and told at once; only what is still flying to its panel isn't shown there yet. Features go through
// currency_helper.h.
#pragma once
#include "core/currency_pair.h"
#include "core/service.h"
#include "engine/base/ordered_map.h"
#include "engine/base/signal.h"

struct Deal {
    std::string Product;  // a currency
    int Amount = 0;
    std::vector<CurrencyPair> Prices = {};  // none for what is earned; a product of 0 for what is only paid
};

class Purse : public Object {
public:
    Signal<const Deal&> OnDeal;               // whatever was bought, paid or earned
    Signal<std::string_view> OnShownChanged;  // the amount to be shown of a currency

    int Balance(std::string_view currency) const;
    int Shown(std::string_view currency) const;  // less what is on its way

    bool CanPay(const std::vector<CurrencyPair>& prices) const { return !Missing(prices); }
    // The first currency of which there is too little, and how much is missing.
    std::optional<CurrencyPair> Missing(const std::vector<CurrencyPair>& prices) const;
    // False, and nothing happens, when it can't be paid. What is `on_its_way` isn't shown before it arrives.
    bool Book(const Deal& deal, bool on_its_way = false);
    void Arrive(std::string_view currency, int amount);

private:
    OrderedMap<std::string, int> on_the_way_;
};
class PurseService : public QvService<Purse> {};
