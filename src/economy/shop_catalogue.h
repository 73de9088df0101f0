// What is for sale besides the market: packs of crystals and energy, builders. From configs/shop.data.
#pragma once
#include "core/currency_pair.h"
#include "core/game_data.h"

enum class ShopTag { None, Best, Popular };

struct ShopDef {
    std::string Uid;     // the tab: a currency, or "Offer"
    std::string Cohort;  // only for players of this group; empty: for all
    ShopTag Tag = ShopTag::None;
    std::string Icon, Name;
    std::string PurchaseKey, SaleKey;  // the store's product; a later hire of a builder names a dearer one
    std::vector<CurrencyPair> Products, Extras;
    CurrencyPair Price;
    bool IsPermanent = false;  // may be bought again
    int Sale = 0;              // percent that the struck price is higher
    std::vector<int> Delays;   // seconds after midnight at which it is to be had
    void Describe(Members& m);
};

class ShopDataManager : public Component<ShopDataManager, DataManager> {
public:
    void Reload() override;
    std::vector<ShopDef> Products(std::string_view tab) const;  // in their order

private:
    std::vector<ShopDef> all_;
};
