#include "economy/shop_catalogue.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "engine/system/plain_text.h"

namespace {
constexpr std::string_view kCohort = "a";  // of everybody, as long as no groups are drawn
}

void ShopDef::Describe(Members& m) {
    m("Uid", Uid)("Cohort", Cohort)("Tag", Tag)("Icon", Icon)("Name", Name)("PurchaseKey", PurchaseKey);
    m("SaleKey", SaleKey)("Products", Products)("Extras", Extras)("Price", Price)("IsPermanent", IsPermanent);
    m("Sale", Sale)("Delays", Delays);
}
void ShopDataManager::Reload() {
    auto table = HybridConfigDataMapper("configs/shop.data").LoadData<std::vector<ShopDef>>();
    if (!table) LogBook::Error(table.error());
    all_ = std::move(table).value_or(std::vector<ShopDef>());
}
std::vector<ShopDef> ShopDataManager::Products(std::string_view tab) const {
    std::vector<ShopDef> products;
    for (const auto& def : all_)
        if (def.Uid == tab && (tab != Currency::Crystals || def.Cohort.empty() || SameLetters(def.Cohort, kCohort)))
            products.push_back(def);
    return products;
}
