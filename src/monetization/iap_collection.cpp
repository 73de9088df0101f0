#include "monetization/iap_collection.h"
#include <algorithm>

namespace {
constexpr std::string_view kStore = "com.ostrivane.vospreygoog.";
constexpr struct Product {
    std::string_view id, store_id;  // the latter without what all begin with
} kAll[] = {
    {"iap1", "tier2"},
    {"iap2", "tier5"},
    {"iap3", "tier10"},
    {"iap4", "tier20"},
    {"iap5", "tier50"},
    {"iap6", "tier60"},
    {"iap8", "bundletier5"},
    {"iap9", "bundletier7"},
    {"iap10", "bundletier10"},
    {"iap11", "bundletier15"},
    {"iap12", "bundletier20"},
    {"iap13", "island04"},
    {"iap14", "island08"},
    {"iap15", "worker5"},
    {"iap16", "worker6"},
    {"iap17", "worker7"},
    {"iap18", "starterbundletier5"},
    {"iap19", "starterbundletier3"},
    {"iap20", "timersbundle6"},
    {"iap21", "workerbundle4"},
    {"iap22", "treasurebundle8"},
    {"iap23", "gnomerushbundle4"},
    {"iap24", "farmingbundle5"},
    {"iap25", "energizedbundle5"},
    {"iap26", "energytiera3"},
    {"iap27", "energytierb3"},
    {"iap28", "herobundlea5"},
    {"iap29", "herobundleb5"},
    {"iap30", "herobundlea8"},
    {"iap31", "herobundleb8"},
};
}  // namespace

std::string IapCollection::GetStoreId(std::string_view id) {
    const auto found = std::ranges::find(kAll, id, &Product::id);
    return found == std::end(kAll) ? "" : std::string(kStore) += found->store_id;
}
std::string IapCollection::GetIdByStoreId(std::string_view store_id) {
    if (!store_id.starts_with(kStore)) return "";
    const auto found = std::ranges::find(kAll, store_id.substr(kStore.size()), &Product::store_id);
    return found == std::end(kAll) ? "" : std::string(found->id);
}
std::vector<std::string> IapCollection::StoreIds() {
    std::vector<std::string> ids;
    for (const auto& product : kAll) ids.push_back(GetStoreId(product.id));
    return ids;
}
