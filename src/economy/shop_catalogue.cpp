#include "economy/shop_catalogue.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/lessons.h"
#include "economy/currency_helper.h"
#include "engine/system/plain_text.h"
#include "profile/ab_tests.h"

namespace {
// Returns the player's A/B test group, which decides about the extras of crystal packs. The groups a, d and g get no
// red-caps.
// Until the player knows red-caps from the tutorial, groups b and c count as a, e and f as d, h and i as g.
std::string Cohort() {
    const auto tests = GameData<AbTestDataManager>();
    std::string group = tests ? tests->GetGroupForTest(AbTestName::IAP_BONUS_ITEMS) : "";
    if (group.empty()) return "a";
    if (!TutorialProgressService::IsCompeted(Lesson::Helper) && group <= "i") group[0] -= (group[0] - 'a') % 3;
    return group;
}
}  // namespace

void ShopDef::Describe(Members& m) {
    m("Uid", Uid)("Cohort", Cohort)("Tag", Tag)("Icon", Icon)("Name", Name)("PurchaseKey", PurchaseKey);
    m("SaleKey", SaleKey)("Products", Products)("Extras", Extras)("Price", Price)("IsPermanent", IsPermanent);
    m("Sale", Sale)("Delays", Delays);
}
void ShopDataManager::Reload() {
    auto table = HybridConfigDataMapper("configs/shop.data").LoadData<std::vector<ShopDef>>();
    if (!table) LogBook::Error(table.error());
    all_ = std::move(table).value_or(std::vector<ShopDef>());
    std::erase_if(all_, [](const ShopDef& def) {
        return !CurrencyHelper::CanGrant(def.Products) || !CurrencyHelper::CanGrant(def.Extras);
    });
}
std::vector<ShopDef> ShopDataManager::Products(std::string_view tab) const {
    std::vector<ShopDef> products;
    const std::string cohort = Cohort();
    for (const auto& def : all_)
        if (def.Uid == tab &&
            (tab != Currency::Crystals || def.Cohort.empty() || EqualIgnoringCase(def.Cohort, cohort)))
            products.push_back(def);
    return products;
}
