// All products that are sold for real money, from [products] in content/offers.tsv. Downloaded tables can't change
// them. The game uses its own product ids ("iap1"), and each store uses others.
#pragma once
#include <string>
#include <string_view>
#include <vector>

struct IapCollection {
    static std::string GetStoreId(std::string_view id);            // Returns "" if unknown.
    static std::string GetIdByStoreId(std::string_view store_id);  // Returns "" if unknown.
    static std::vector<std::string> StoreIds();
};
