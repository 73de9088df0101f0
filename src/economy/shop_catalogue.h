// Products of the shops: crystals, energy and extra builders, from configs/shop.data. The market has its own list
// (trade/market.h).
#pragma once
#include "core/currency_pair.h"
#include "core/game_data.h"

enum class ShopTag { None, Best, Popular };

struct ShopDef {
    std::string Uid;     // The shop that sells the product: the name of a currency.
    std::string Cohort;  // Only for this A/B test group. Empty: for all players.
    ShopTag Tag = ShopTag::None;
    std::string Icon, Name;
    // Product ids, see store.h. If this product has a reduced price, SaleKey is the product with the regular price.
    std::string PurchaseKey, SaleKey;
    std::vector<CurrencyPair> Products, Extras;
    CurrencyPair Price;
    bool IsPermanent = false;  // Can be bought more than once.
    int Sale = 0;              // Unused. Percentage by which the crossed-out price is higher.
    // For free energy: when it becomes available, in seconds after midnight.
    std::vector<int> Delays;
    void Describe(Members& m);
};

class ShopDataManager : public Component<ShopDataManager, DataManager> {
public:
    void Reload() override;
    std::vector<ShopDef> Products(std::string_view tab) const;  // In the order of the table.

private:
    std::vector<ShopDef> all_;
};
