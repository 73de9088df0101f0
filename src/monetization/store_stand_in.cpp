#include "monetization/store_stand_in.h"
#include <fmt/format.h>
#include <algorithm>
#include <set>
#include "bridge/stand_in.h"
#include "core/record.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/files.h"
#include "engine/system/json_text.h"
#include "engine/system/native_stand_in.h"
#include "engine/system/plain_text.h"
#include "monetization/iap_collection.h"
#include "monetization/purchase_facade.h"

namespace {
using Products = std::vector<std::string>;

std::filesystem::path Book() { return Files::DataFolder() / "store.json"; }
Products Paid() {
    Products paid;
    if (const auto text = Files::Read(Book()))
        if (const auto read = ParseRecord(*text, paid); !read) LogBook::Error(Book().string() + ": " + read.error());
    return paid;
}
void Write(const Products& paid) {
    if (const auto done = Files::Write(Book(), JsonText::Write(paid)); !done) throw NativeError(done.error());
}
bool IsPaid(const std::string& id) {
    const auto paid = Paid();
    return Holds(paid, id);
}

// Returns the price in dollars: the number at the end of the store id. The ids of builders have no price in them.
int Price(std::string_view id) {
    constexpr std::pair<std::string_view, int> kBuilders[] = {{"worker5", 3}, {"worker6", 4}, {"worker7", 5}};
    for (const auto& [name, price] : kBuilders)
        if (id.ends_with(name)) return price;
    return ReadInt(id.substr(id.find_last_not_of("0123456789") + 1)).value_or(0);
}
NativeValue Information(const std::string& id) {
    if (IapCollection::GetIdByStoreId(id).empty()) return {};
    return JsonText::Write({{"title", id},
                            {"price", fmt::format("Pretend ${}.99", Price(id) - 1)},
                            {"priceMicros", fmt::format("{}990000", Price(id) - 1)},
                            {"currency", "USD"}});
}

const NativeStandIn::Part store([](NativeStandIn& side) {
    const auto on = [&side](const char* method, const std::function<NativeValue(const std::string& first)>& answer) {
        side.On(KVOSDK::kPurchaseClass, method, [answer](const NativeValues& a) {
            if (!StoreStandIn::is_open) throw NoNativeClass("this device has no store");
            return answer(a.empty() ? "" : std::get<std::string>(a[0]));
        });
    };
    const auto told = std::make_shared<std::set<std::string>>();  // Store ids reported as paid in this run.
    const auto tell = [told](const char* notice, const std::string& id) {
        told->insert(id);
        SendNotification(notice, id);
    };
    for (const char* method : {"setupService", "stopUsingService", "resumeUsingService", "cleanupService"})
        on(method, [](auto&) { return NativeValue(); });
    on("startUsingService", [](auto&) {
        SendNotification("NOTIFICATION_BILLING_INITIALIZE_SUCCEEDED", "");
        return true;
    });
    on("acquireProductInformationForProducts", [](auto&) {
        SendNotification("NOTIFICATION_PURCHASE_PRODUCTINFORMATION", "");
        return true;
    });
    on("productInformation", Information);
    on("canStartPurchase", [](auto& id) { return !IapCollection::GetIdByStoreId(id).empty() && !IsPaid(id); });
    on("startPurchase", [tell](auto& id) {
        using enum StoreStandIn::Answer;
        if (StoreStandIn::answer == Cancelled) SendNotification("NOTIFICATION_PURCHASE_CANCELLED", id);
        if (StoreStandIn::answer == Declined) SendNotification("NOTIFICATION_PURCHASE_FAILED", id);
        if (StoreStandIn::answer != Paid && StoreStandIn::answer != PaidAndSilent) return NativeValue();
        auto paid = ::Paid();
        paid.push_back(id);
        Write(paid);
        if (StoreStandIn::answer == Paid) tell("NOTIFICATION_PURCHASE_SUCCEEDED", id);
        return NativeValue();
    });
    // Consumes only purchases that were reported in this run. The others are reported when the game asks for them.
    on("consumePurchase", [told](auto& id) {
        auto paid = Paid();
        if (told->erase(id) > 0 && std::erase(paid, id) > 0) Write(paid);
        return NativeValue();
    });
    on("restorePurchase", [tell](auto& id) {
        if (IsPaid(id)) tell("NOTIFICATION_RESTORE_SUCCEEDED", id);
        else SendNotification("NOTIFICATION_RESTORE_FAILED", id);
        return NativeValue();
    });
});
}  // namespace

void StoreStandIn::ReportPaid(std::string_view store_id) {
    SendNotification("NOTIFICATION_PURCHASE_SUCCEEDED", std::string(store_id));
}
