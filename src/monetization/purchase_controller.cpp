#include "monetization/purchase_controller.h"
#include "engine/app/application.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "monetization/iap_collection.h"
#include "monetization/purchase_facade.h"

using KVOSDK::kvoPurchase;
using KVOSDK::kvoPurchaseAndroid;

bool PurchaseController::StartService() {
    try {
        kvoPurchaseAndroid::setupService();
    } catch (const NoNativeClass&) { return false; }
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
    for (const auto& [name, handler] : notices) KVOSDK::NotificationCenter::Instance().AddObserver(handler, name);
    Application::OnPause.Connect(this, &PurchaseController::OnPause);
    is_started_ = kvoPurchaseAndroid::startUsingService();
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
    kvoPurchase::acquireProductInformationForProducts(JsonText::Write(IapCollection::StoreIds()));
}
void PurchaseController::OnOpenFailed(const std::string& why) { LogBook::Warning("The store doesn't open: " + why); }

// What is left from earlier runs is consumed and then told, in this order; once, since it may not be saved yet when the
// store opens again.
void PurchaseController::OnInformation(const std::string&) {
    OnPricesKnown();
    if (std::exchange(was_restored_, true)) return;
    for (const auto& id : IapCollection::StoreIds()) kvoPurchaseAndroid::consumePurchase(id);
    RestorePurchases();
}
void PurchaseController::RestorePurchases() {
    const auto ids = IapCollection::StoreIds();
    to_restore_ = ids.size();
    for (const auto& id : ids) kvoPurchaseAndroid::restorePurchase(id);
}
void PurchaseController::CountRestored() {
    if (to_restore_ > 0 && --to_restore_ == 0) OnRestored();
}

void PurchaseController::OnAskUser(const std::string& store_id) { kvoPurchaseAndroid::completePurchase(store_id); }
void PurchaseController::OnSucceeded(const std::string& store_id) {
    const auto id = IapCollection::GetIdByStoreId(store_id);
    if (id.empty()) return LogBook::Warning("Paid for, but not sold here: " + store_id);
    OnPaid(id);
}
void PurchaseController::OnPurchaseFailed(const std::string& store_id) {
    OnFailed(IapCollection::GetIdByStoreId(store_id));
}
void PurchaseController::OnRestoreSucceeded(const std::string& store_id) {
    OnSucceeded(store_id);
    CountRestored();
}
void PurchaseController::OnRestoreFailed(const std::string& store_id) {
    OnNotOwned(IapCollection::GetIdByStoreId(store_id));
    CountRestored();
}

std::optional<std::string> PurchaseController::GetPrice(std::string_view product) const {
    const auto text = kvoPurchase::productInformation(IapCollection::GetStoreId(product));
    const auto information = text ? JsonText::Parse(*text) : Json();
    if (!information || !information->contains("price")) return {};
    return Loose::Text(Loose::Member(*information, "price"));
}
bool PurchaseController::CanPurchase(std::string_view product) const {
    return kvoPurchase::canStartPurchase(IapCollection::GetStoreId(product));
}
void PurchaseController::Purchase(std::string_view product) const {
    kvoPurchase::startPurchase(IapCollection::GetStoreId(product));
}
void PurchaseController::AskIfOwned(std::string_view product) const {
    kvoPurchaseAndroid::restorePurchase(IapCollection::GetStoreId(product));
}
void PurchaseController::Consume(std::string_view product) const {
    kvoPurchaseAndroid::consumePurchase(IapCollection::GetStoreId(product));
}
