#include "monetization/iap_collection.h"
#include "core/data_mapper.h"

namespace {
constexpr std::string_view kPrefix = "com.ostrivane.vospreygoog.";

// Store ids by product id, without kPrefix.
const OrderedMap<std::string, std::string>& Names() {
    static const auto all = [] {
        auto table = ResourceConfigDataMapper("configs/products.data").LoadData<OrderedMap<std::string, std::string>>();
        if (!table) throw std::logic_error(table.error());
        return *std::move(table);
    }();
    return all;
}
}  // namespace

std::string IapCollection::GetStoreId(std::string_view id) {
    const auto found = Names().find(id);
    return found == Names().end() ? "" : std::string(kPrefix) += found->second;
}
std::string IapCollection::GetIdByStoreId(std::string_view store_id) {
    if (!store_id.starts_with(kPrefix)) return "";
    for (const auto& [id, name] : Names())
        if (name == store_id.substr(kPrefix.size())) return id;
    return "";
}
std::vector<std::string> IapCollection::StoreIds() {
    std::vector<std::string> ids;
    for (const auto& [id, name] : Names()) ids.push_back(GetStoreId(id));
    return ids;
}
