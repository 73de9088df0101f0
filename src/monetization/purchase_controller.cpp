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
void Complain(const NativeError& error) {  // once, however many calls fail
    static std::string last;
    if (std::exchange(last, error.what()) != error.what()) LogBook::Warning("The store: " + last);
}

// Any call may fail. Then the store is one that doesn't answer.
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
    if (id.empty()) LogBook::Warning("Paid for, but not sold here: " + store_id);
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
void PurchaseController::OnOpenFailed(const std::string& why) { LogBook::Warning("The store doesn't open: " + why); }

void PurchaseController::OnInformation(const std::string&) {
    OnPricesKnown();
    LookForEarlier();
}
// What is left from earlier runs is consumed and then told, in this order; once, and nothing that was told before,
// since it may not be saved yet.
void PurchaseController::LookForEarlier() {
    if (std::exchange(was_restored_, true)) return;
    for (const auto& id : IapCollection::StoreIds())
        if (!questions_.contains(id)) Reaches([&] { kvoPurchaseAndroid::consumePurchase(id); });
    RestorePurchases();
}
void PurchaseController::RestorePurchases() {
    for (const auto& id : IapCollection::StoreIds()) Ask(id);
}

// ---- questions

void PurchaseController::Ask(const std::string& store_id) {
    constexpr int kPatience = 30;
    auto& question = questions_[store_id];
    if (question.Patience > 0) return;
    question.Patience = kPatience;
    Reaches([&] { kvoPurchaseAndroid::restorePurchase(store_id); });
}
// After 1, 2, 4, 8 ... seconds, and once a minute: most stores forget at once, some when they are reached again.
void PurchaseController::AskAgain() {
    constexpr int kPatience = 10;  // for prices
    if (!is_open_ || !Native::Side().Online()) return;
    if (!was_restored_ && ++without_prices_ > kPatience) LookForEarlier();
    for (auto& [id, question] : questions_) {
        if (question.Patience > 0) --question.Patience;
        if (question.IsTold) continue;
        if (std::has_single_bit(++question.Age) || question.Age % 60 == 0) Ask(id);
    }
}
bool PurchaseController::IsAnswer(const std::string& store_id) {
    const auto question = questions_.find(store_id);
    if (question == questions_.end() || std::exchange(question->second.Patience, 0) == 0) return false;
    if (!std::exchange(question->second.IsOutdated, false)) return true;
    Ask(store_id);
    return false;
}
void PurchaseController::OnRestoreSucceeded(const std::string& store_id) {
    if (IsAnswer(store_id)) Tell(store_id);
    else if (!IdOfPaid(store_id).empty()) Ask(store_id);
    CountRestored();
}
void PurchaseController::OnRestoreFailed(const std::string& store_id) {
    const auto id = IapCollection::GetIdByStoreId(store_id);
    if (IsAnswer(store_id) && Native::Side().Online() && CanPurchase(id)) {
        if (!Buyers::IsAwaited(id)) questions_.erase(store_id);
        OnNotOwned(id);
    }
    CountRestored();
}
void PurchaseController::CountRestored() {
    if (std::ranges::none_of(questions_, [](const auto& one) { return one.second.Patience > 0; })) OnRestored();
}

// ---- purchases

void PurchaseController::OnAskUser(const std::string& store_id) { kvoPurchaseAndroid::completePurchase(store_id); }
void PurchaseController::OnSucceeded(const std::string& store_id) {
    const auto id = IdOfPaid(store_id);
    if (id.empty()) return;
    if (Buyers::IsAwaited(id) && !told_.contains(store_id)) return Tell(store_id);
    questions_[store_id].Outdate();
    Ask(store_id);
}
void PurchaseController::Tell(const std::string& store_id) {
    const auto id = IapCollection::GetIdByStoreId(store_id);
    auto& question = questions_[store_id];
    if (Buyers::IsAwaited(id)) question.Age = 0;  // the first time
    question.IsTold = true;
    told_.insert(store_id);
    OnPaid(id);
}
void PurchaseController::OnPurchaseFailed(const std::string& store_id) {
    const auto id = IapCollection::GetIdByStoreId(store_id);
    if (!id.empty()) questions_[store_id].Age = 0;
    OnFailed(id);
}

std::optional<std::string> PurchaseController::GetPrice(std::string_view product) const {
    KVOSDK::Text text;
    Reaches([&] { text = kvoPurchase::productInformation(IapCollection::GetStoreId(product)); });
    const auto information = text ? JsonText::Parse(*text) : Json();
    if (!information || !information->contains("price")) return {};
    return Loose::Text(Loose::Member(*information, "price"));
}
bool PurchaseController::CanPurchase(std::string_view product) const {
    bool can = false;
    Reaches([&] { can = kvoPurchase::canStartPurchase(IapCollection::GetStoreId(product)); });
    return can;
}
void PurchaseController::Purchase(std::string_view product) {
    const auto id = IapCollection::GetStoreId(product);
    auto& question = questions_[id];
    question.Outdate();
    question.Age = 8;  // it is asked as much later: she needs time to pay
    if (!Reaches([&] { kvoPurchase::startPurchase(id); })) OnPurchaseFailed(id);
}
void PurchaseController::Consume(std::string_view product) {
    const auto id = IapCollection::GetStoreId(product);
    auto& question = questions_[id];
    question.Outdate();
    question.IsTold = false;
    Reaches([&] { kvoPurchaseAndroid::consumePurchase(id); });
}
