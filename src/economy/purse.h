// The player's balances. They change only in MakeDeal(), which pays all prices and adds the product, or changes
// nothing. Panels show a reward later, when its icons have flown there. Features use currency_helper.h instead of this
// class.
#pragma once
#include "core/currency_pair.h"
#include "core/service.h"
#include "engine/base/ordered_map.h"
#include "engine/base/signal.h"

struct Deal {
    std::string Product;  // Name of a currency.
    int Amount = 0;
    // Empty for rewards. If the player only pays, `Amount` is 0.
    std::vector<CurrencyPair> Prices = {};
};

class Purse : public Object {
public:
    Signal<const Deal&> OnDeal;               // Raised after every purchase, payment and reward.
    Signal<std::string_view> OnShownChanged;  // Raised when Shown() has changed, with the currency.

    int Balance(std::string_view currency) const;
    // The balance without rewards whose icons are still flying.
    int Shown(std::string_view currency) const;

    bool CanPay(const std::vector<CurrencyPair>& prices) const { return !Missing(prices); }
    // The first currency of which the player has too little, and the missing amount. Empty if they can pay.
    std::optional<CurrencyPair> Missing(const std::vector<CurrencyPair>& prices) const;
    // Takes the prices and adds the product. If the player can't pay, returns false and changes nothing.
    // If `on_its_way` is true, Shown() doesn't include the product until Arrive() is called.
    bool MakeDeal(const Deal& deal, bool on_its_way = false);
    void Arrive(std::string_view currency, int amount);

private:
    OrderedMap<std::string, int> on_the_way_;
};
class PurseService : public QvService<Purse> {};
