// All products that are sold for real money, from [products] of content/offers.tsv; no download changes them. The game
// knows them by ids of its own ("iap1"), each store by others.
#pragma once
#include <string>
#include <string_view>
#include <vector>

struct IapCollection {
    static std::string GetStoreId(std::string_view id);            // "" for an unknown one
    static std::string GetIdByStoreId(std::string_view store_id);  // "" for an unknown one
    static std::vector<std::string> StoreIds();
};
