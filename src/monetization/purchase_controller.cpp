#include "monetization/purchase_controller.h"
#include <algorithm>
#include <bit>
#include "engine/app/application.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "monetization/buyers.h"
#include "monetization/iap_collection.h"
#include "monetization/purchase_facade.h"

using KVOSDK::kvoPurchase;
using KVOSDK::kvoPurchaseAndroid;

namespace {
// Logs an error only once, even if many calls fail with it.
void Complain(const NativeError& error) {
    static std::string last;
    if (std::exchange(last, error.what()) != error.what()) LogBook::Warning("A call to the store failed: " + last);
}

// Returns false if the call to the store fails. This is treated like a missing response.
template <class F>
bool Reaches(F&& call) {
    try {
        call();
        return true;
    } catch (const NativeError& error) { Complain(error); }
    return false;
}
std::string IdOfPaid(const std::string& store_id) {
    auto id = IapCollection::GetIdByStoreId(store_id);
    if (id.empty()) LogBook::Warning("The player has paid for a product that this game doesn't know: " + store_id);
    return id;
}
}  // namespace

bool PurchaseController::StartService() {
    try {
        kvoPurchaseAndroid::setupService();
    } catch (const NoNativeClass&) { return false; } catch (const NativeError& error) {
        Complain(error);
    }
    const std::pair<const char*, KVOSDK::NotificationHandler> notices[] = {
        {"NOTIFICATION_BILLING_INITIALIZE_SUCCEEDED", {this, &PurchaseController::OnOpen}},
        {"NOTIFICATION_BILLING_INITIALIZE_FAILED", {this, &PurchaseController::OnOpenFailed}},
        {"NOTIFICATION_PURCHASE_PRODUCTINFORMATION", {this, &PurchaseController::OnInformation}},
        {"NOTIFICATION_PURCHASE_ASKUSER", {this, &PurchaseController::OnAskUser}},
        {"NOTIFICATION_PURCHASE_SUCCEEDED", {this, &PurchaseController::OnSucceeded}},
        {"NOTIFICATION_PURCHASE_FAILED", {this, &PurchaseController::OnPurchaseFailed}},
        {"NOTIFICATION_PURCHASE_CANCELLED", {this, &PurchaseController::OnPurchaseFailed}},
        {"NOTIFICATION_RESTORE_SUCCEEDED", {this, &PurchaseController::OnRestoreSucceeded}},
        {"NOTIFICATION_RESTORE_FAILED", {this, &PurchaseController::OnRestoreFailed}}};
    for (const auto& [name, handler] : notices)
        Reaches([&] { KVOSDK::NotificationCenter::Instance().AddObserver(handler, name); });
    Application::OnPause.Connect(this, &PurchaseController::OnPause);
    Reaches([this] { is_started_ = kvoPurchaseAndroid::startUsingService(); });
    return true;
}
PurchaseController::~PurchaseController() {
    if (is_started_) Guarded([] { kvoPurchaseAndroid::cleanupService(); });
}
void PurchaseController::OnPause(bool paused) const {
    if (is_started_) paused ? kvoPurchaseAndroid::stopUsingService() : kvoPurchaseAndroid::resumeUsingService();
}

void PurchaseController::OnOpen(const std::string&) {
    is_open_ = true;
    Reaches([] { kvoPurchase::acquireProductInformationForProducts(JsonText::Write(IapCollection::StoreIds())); });
}
void PurchaseController::OnOpenFailed(const std::string& why) { LogBook::Warning("The store isn't available: " + why); }

void PurchaseController::OnInformation(const std::string&) {
    OnPricesKnown();
    LookForEarlier();
}
// Runs once per start of the game. Consumes all products first, and then asks for purchases from earlier runs. Keep
// this order: the store forgets a consumed purchase only if it was reported in this run, so no purchase gets lost
// before the game has saved it. For the same reason, products that were bought or reported in this run aren't consumed.
void PurchaseController::LookForEarlier() {
    if (std::exchange(was_restored_, true)) return;
    for (const auto& id : IapCollection::StoreIds())
        if (!requests_.contains(id)) Reaches([&] { kvoPurchaseAndroid::consumePurchase(id); });
    RestorePurchases();
}
void PurchaseController::RestorePurchases() {
    for (const auto& id : IapCollection::StoreIds()) Ask(id);
}

void PurchaseController::Ask(const std::string& store_id) {
    constexpr int kTimeout = 30;
    auto& request = requests_[store_id];
    if (request.Timeout > 0) return;
    request.Timeout = kTimeout;
    Reaches([&] { kvoPurchaseAndroid::restorePurchase(store_id); });
}
// Repeats a request after 1, 2, 4, 8 ... seconds, and every minute. Most stores forget a consumed purchase at once,
// others only when they are online again.
void PurchaseController::AskAgain() {
    constexpr int kTimeout = 10;  // In seconds, to wait for prices.
    if (!is_open_ || !Native::Side().Online()) return;
    if (!was_restored_ && ++seconds_without_prices_ > kTimeout) LookForEarlier();
    for (auto& [id, request] : requests_) {
        if (request.Timeout > 0) --request.Timeout;
        if (request.IsReported) continue;
        if (std::has_single_bit(++request.Age) || request.Age % 60 == 0) Ask(id);
    }
}
bool PurchaseController::IsResponse(const std::string& store_id) {
    const auto request = requests_.find(store_id);
    if (request == requests_.end() || std::exchange(request->second.Timeout, 0) == 0) return false;
    if (!std::exchange(request->second.IsOutdated, false)) return true;
    Ask(store_id);
    return false;
}
void PurchaseController::OnRestoreSucceeded(const std::string& store_id) {
    if (IsResponse(store_id)) ReportPaid(store_id);
    else if (!IdOfPaid(store_id).empty()) Ask(store_id);
    CountRestored();
}
void PurchaseController::OnRestoreFailed(const std::string& store_id) {
    const auto id = IapCollection::GetIdByStoreId(store_id);
    if (IsResponse(store_id) && Native::Side().Online() && CanPurchase(id)) {
        if (!Buyers::IsAwaited(id)) requests_.erase(store_id);
        OnNotOwned(id);
    }
    CountRestored();
}
void PurchaseController::CountRestored() {
    if (std::ranges::none_of(requests_, [](const auto& one) { return one.second.Timeout > 0; })) OnRestored();
}

void PurchaseController::OnAskUser(const std::string& store_id) { kvoPurchaseAndroid::completePurchase(store_id); }
void PurchaseController::OnSucceeded(const std::string& store_id) {
    const auto id = IdOfPaid(store_id);
    if (id.empty()) return;
    if (Buyers::IsAwaited(id) && !reported_.contains(store_id)) return ReportPaid(store_id);
    requests_[store_id].Outdate();
    Ask(store_id);
}
void PurchaseController::ReportPaid(const std::string& store_id) {
    const auto id = IapCollection::GetIdByStoreId(store_id);
    auto& request = requests_[store_id];
    // If this is the first report of the purchase, start again with short intervals between requests: see AskAgain().
    if (Buyers::IsAwaited(id)) request.Age = 0;
    request.IsReported = true;
    reported_.insert(store_id);
    OnPaid(id);
}
void PurchaseController::OnPurchaseFailed(const std::string& store_id) {
    const auto id = IapCollection::GetIdByStoreId(store_id);
    if (!id.empty()) requests_[store_id].Age = 0;
    OnFailed(id);
}

std::optional<std::string> PurchaseController::GetPrice(std::string_view product) const {
    KVOSDK::Text text;
    Reaches([&] { text = kvoPurchase::productInformation(IapCollection::GetStoreId(product)); });
    const auto information = text ? JsonText::Parse(*text) : Json();
    if (!information || !information->contains("price")) return {};
    return LooseJson::Text(LooseJson::Member(*information, "price"));
}
bool PurchaseController::CanPurchase(std::string_view product) const {
    bool can = false;
    Reaches([&] { can = kvoPurchase::canStartPurchase(IapCollection::GetStoreId(product)); });
    return can;
}
void PurchaseController::Purchase(std::string_view product) {
    const auto id = IapCollection::GetStoreId(product);
    auto& request = requests_[id];
    request.Outdate();
    // The next request is sent 8 seconds later: the player needs time to pay.
    request.Age = 8;
    if (!Reaches([&] { kvoPurchase::startPurchase(id); })) OnPurchaseFailed(id);
}
void PurchaseController::Consume(std::string_view product) {
    const auto id = IapCollection::GetStoreId(product);
    auto& request = requests_[id];
    request.Outdate();
    request.IsReported = false;
    Reaches([&] { kvoPurchaseAndroid::consumePurchase(id); });
}
