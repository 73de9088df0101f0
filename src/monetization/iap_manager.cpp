#include "monetization/iap_manager.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/pending_changes.h"
#include "core/async_init.h"
#include "core/localization.h"
#include "core/login.h"
#include "economy/ads.h"
#include "engine/app/application.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/draw/drawing.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "engine/system/native.h"
#include "engine/system/preferences.h"
#include "monetization/buyers.h"
#include "monetization/iap_collection.h"
#include "profile/base_information.h"
#include "profile/profile_slots.h"
#include "ui/message.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "ui/waiting.h"

namespace {
constexpr auto kPrices = "IAP_PRICE_CACHE_KEY", kProvided = "IAP_PROVIDED_UIDS";

bool IsIslandReady() {
    const auto start = AsyncInitService::Current();
    const auto boards = BoardService::Current();
    const auto profile = ProfileService::Current();
    return (!start || start->IsAllComponentsInited()) && boards && boards->FirstBoard() && profile &&
           !profile->ReadOnly() && !LoginService::IsChoosing();
}
bool SaveNow() {
    PendingChanges::Finish();
    return ProfileService::Current()->SaveNow().has_value();
}
// True if the goods for this payment were already handed out on this device. A save can be copied to another account on
// this device, and its pending purchases are copied, too.
bool WasProvidedHere(const std::string& payment) {
    return payment != PendingIap::kNoUid && Preferences::Text(kProvided, "").find(payment) != std::string::npos;
}
// True if the player already has the goods of a pending purchase. Small islands that the player had bought in another
// save become pending without a payment id (online/purchase_transfer.h): if this save has them, too, none is missing.
bool IsSettled(const std::pair<const std::string, PendingIap>& pending) {
    const auto& [key, payment] = pending;
    return WasProvidedHere(payment.Uid) ||
           (!payment.HasUid() && PaidGoods::IsOwned(PendingIapSaveComponent::ProductOf(key)));
}
void RememberProvided(const std::string& payment) {
    Preferences::Set(kProvided, Preferences::Text(kProvided, "") + payment + ' ');
    Preferences::Flush();
}
void Tell(const std::string& key) {
    Message{.Title = LocalizationService::Get(key + ".title"),
            .Text = LocalizationService::Get(key + ".message"),
            .OnAccept = Message::Nothing()}
        .Show();
}
void TellStoreIsSilent() { Native::Side().Online() ? Tell("iap.init.failed") : Message::TellNoInternet(); }
std::string ActionId(std::string_view product) { return "RESTORE_" + std::string(product); }
bool CanSettle(std::string_view pending) {
    const auto product = PendingIapSaveComponent::ProductOf(pending);
    return PaidGoods::Of(product) || PaidGoods::IsOwned(product);
}
}  // namespace

static bool WasHandedOut(const std::string& payment) {
    return !payment.empty() &&
           (Holds(Saved<PendingIapSaveComponent>()->ProvidedUids, payment) || WasProvidedHere(payment));
}

IapManager::IapManager(std::shared_ptr<PurchaseController> store) : store_(std::move(store)) {
    store_->OnPaid.Connect(this, &IapManager::OnPaid);
    store_->OnFailed.Connect(this, &IapManager::OnFailed);
    store_->OnNotOwned.Connect(this, &IapManager::OnNotOwned);
    store_->OnPricesKnown.Connect(this, &IapManager::KeepPrices);
    store_->OnRestored.Connect(this, [this] { OnRestored(has_heard_); });
    Application::OnFocus.Connect(this, &IapManager::OnFocusChanged);
    Application::OnPause.Connect(this, [this](bool paused) { OnFocusChanged(!paused); });
    if (!ParseRecord(Preferences::Text(kPrices, "{}"), prices_)) prices_.clear();
}

// ---- prices

void IapManager::KeepPrices() {
    prices_.clear();
    for (const auto& store_id : IapCollection::StoreIds()) {
        const auto id = IapCollection::GetIdByStoreId(store_id);
        if (const auto price = store_->GetPrice(id); price && !price->empty()) prices_[id] = *price;
    }
    if (prices_.empty()) return Preferences::Delete(kPrices);
    Json kept;
    WriteRecord(prices_, kept);
    Preferences::Set(kPrices, JsonText::Write(kept));
}
std::string IapManager::PriceText(std::string_view product) const {
    const auto known = prices_.find(product);
    if (known != prices_.end()) return known->second;
    return IapCollection::GetStoreId(product).empty() ? "" : std::string(StoreService::kNotNamedYet);
}

// ---- the purchase

void IapManager::Buy(std::string_view product, Vec2 from, Later<bool> on_end) {
    Settle();
    // Ends the previous purchase if it still waits for the store.
    Answer(false);
    current_ = {std::string(product), from, std::move(on_end)};
    const auto no = [this](const char* why) {
        if (why) Tell(why);
        Answer(false);
    };
    if (!Native::Side().Online() || !store_->IsOpen()) {
        TellStoreIsSilent();
        return no(nullptr);
    }
    if (!IsIslandReady() || !PaidGoods::Of(product)) return no("iap.failed");
    if (LoginService::ChooseNow()) return no(nullptr);
    if (Saved<PendingIapSaveComponent>()->PendingIaps.contains(product)) {
        // Takes the purchase out of `current_`, so that neither a timeout nor the next purchase ends it.
        const auto provide = [this, purchase = std::exchange(current_, {})](bool may) {
            if (may) Provide(purchase.Product, purchase.From);
            purchase.OnEnd(may);
        };
        return LoginService::ChooseFirst(ILogin::Ask::Anew, {this, provide});
    }
    // Don't let the player pay for goods that they can't have before they choose a save.
    if (LoginService::HasAnotherSave() && LoginService::WillChoose()) {
        const auto buy = [this, purchase = std::exchange(current_, {})](bool may) {
            may ? Buy(purchase.Product, purchase.From, purchase.OnEnd) : purchase.OnEnd(false);
        };
        return LoginService::ChooseFirst(ILogin::Ask::IfUnknown, {this, buy});
    }
    if (!SaveNow()) {
        ProfileService::Current()->TellNotSaved();
        return no(nullptr);
    }
    // If the last purchase of this product was handed out, but couldn't be saved at that time, the store still has it.
    // Consume it now, so that the product can be bought again.
    if (WasHandedOut(Buyers::Payment(product))) store_->Consume(product);
    if (!store_->CanPurchase(product)) return no("iap.failed");
    Waiting{.ClosesOnFocus = true}.Show();
    Buyers::Remember(product);
    store_->Purchase(product);
}
void IapManager::Answer(bool paid) { std::exchange(current_, {}).OnEnd(paid); }

void IapManager::OnFailed(const std::string& product) {
    Buyers::RecordFailure(product.empty() ? current_.Product : product);
    if (current_.Product.empty() || (!product.empty() && product != current_.Product)) return;
    // If the store has also reported the purchase as paid, ignore the failure: the player only waits for the game's
    // server.
    if (!Holds(paid_, current_.Product)) GiveUp();
}
void IapManager::GiveUp() {
    constexpr int kMoment = 2;
    // If the player returned to the game more than `kMoment` seconds ago, they are already playing again: don't disturb
    // them with a message.
    if (current_.Player == Purchase::IsBack && current_.SecondsWaited > kMoment) return Answer(false);
    Waiting::Hide();
    Answer(false);
    Tell("iap.failed");
}

void IapManager::OnPaid(const std::string& product) {
    if (!Holds(paid_, product)) paid_.push_back(product);
    if (product != current_.Product) return Settle();
    const auto settle = [this](bool is_only_save) {
        current_.IsOnlySave = is_only_save;
        Settle();
    };
    LoginService::ChooseFirst(ILogin::Ask::Anew, {this, settle});
}
void IapManager::OnFocusChanged(bool is_here) {
    current_.Player = is_here ? Purchase::IsBack : Purchase::IsAway;
    current_.SecondsWaited = 0;
}
void IapManager::EachSecond() {
    // How long the player waits for the store's response, in seconds. `kIsBack`: after they have returned from another
    // app, such as the store's. Both times are long enough for the game to ask the store again.
    constexpr int kPatience = 60, kIsBack = 10;
    store_->AskAgain();
    const bool is_silent =
        !current_.Product.empty() && !Holds(paid_, current_.Product) && current_.Player != Purchase::IsAway;
    if (is_silent && ++current_.SecondsWaited > (current_.Player == Purchase::IsBack ? kIsBack : kPatience)) GiveUp();
    Settle();
}
void IapManager::Settle() {
    if (!IsIslandReady()) return;
    for (const auto& product : std::exchange(paid_, {})) Take(product);
    auto& pending = Saved<PendingIapSaveComponent>()->PendingIaps;
    for (auto one = pending.begin(); one != pending.end();) one = IsSettled(*one) ? pending.erase(one) : one + 1;
    const auto ui = UIService::Current();
    const auto queue = QueueService::Current();
    if (!ui || ui->IsAnyOpen() || !queue || LoginService::WillChoose()) return;
    for (const auto& [key, payment] : pending)
        if (!queue->IsActionScheduled(ActionId(key)) && CanSettle(key))
            DefaultSafeQueueBuilder::BuildAndRun(ActionId(key), SafeQueuePriority::DEFAULT, false,
                                                 {this, [this, key] { Offer(key); }});
}

void IapManager::Take(std::string product) {
    const auto save = Saved<PendingIapSaveComponent>();
    // If the game's server can't be reached, the player can't choose a save now. Don't let them wait: the purchase
    // becomes pending.
    if (product == current_.Product && LoginService::IsChoiceBlocked()) {
        Waiting::Hide();
        Answer(false);
    }
    const bool is_current = product == current_.Product;
    // Wait if the player must choose between two saves, or if the server hasn't said yet whether there are two.
    // Otherwise the goods could go to the save that the player gives up.
    if (is_current && (LoginService::ChooseNow() || (LoginService::WillChoose() && !current_.IsOnlySave)))
        return paid_.push_back(std::move(product));
    if (is_current) Waiting::Hide();
    const auto payment = Buyers::RecordReport(product);
    if (const auto kept = Buyers::KeepForBuyer(product)) {
        if (*kept) store_->Consume(product);  // Otherwise, the store reports the purchase again at the next start.
        return;
    }
    if (WasHandedOut(payment)) {
        if (SaveNow()) store_->Consume(product);
        return;
    }
    has_found_ = true;
    ProfileService::Current()->CurrentProfile()->BaseInformation()->IsPayer = true;
    save->AddPending(product, {IapCollection::GetStoreId(product), {}, payment});
    if (is_current && PaidGoods::Of(product)) {
        Provide(product, current_.From);
        return Answer(true);
    }
    if (SaveNow()) store_->Consume(product);
    if (is_current) Answer(false);
}
void IapManager::OnNotOwned(const std::string& product) {
    has_heard_ = true;
    // If the product is still in `paid_`, another device has consumed the purchase since the store reported it: nothing
    // is left to hand out.
    if (Buyers::Forget(product)) std::erase(paid_, product);
}

// Hands out the goods, and changes the pending purchases and the payment ids. Nothing is saved in between, so a save
// has all of these changes or none.
void IapManager::Provide(std::string key, Vec2 from) {
    const auto product = PendingIapSaveComponent::ProductOf(key);
    const auto give = PaidGoods::Of(product);
    const auto save = Saved<PendingIapSaveComponent>();
    const auto found = save->PendingIaps.find(key);
    if (!CanSettle(key) || found == save->PendingIaps.end()) return;
    const PendingIap pending = found->second;
    save->PendingIaps.erase(found);
    if (pending.HasUid()) save->ProvidedUids.push_back(pending.Uid);
    ProfileService::Current()->CurrentProfile()->BaseInformation()->AddPurchase(IapCollection::GetStoreId(product));
    if (const auto ads = AdsService::Current()) ads->SetPlayer();
    if (give) Guarded([&] { give(from); });
    // Guests have no `UnsentIaps`. But a player who is signed out isn't always a guest: the device may have lost the
    // sign-in while the save of an account is played.
    const bool is_guest = !LoginService::IsLoggedIn() && ProfileSlots::ActiveSlotId() == ProfileSlots::DEFAULT_SLOT_ID;
    if (!is_guest && !PaidGoods::IsOwned(product)) save->UnsentIaps.push_back(pending);
    MarkUnsaved();
    if (!SaveNow()) return;  // If the save fails, the store must keep the purchase.
    RememberProvided(pending.Uid);
    // If this is the latest payment for the product, the store may still have it. Earlier payments were consumed when
    // they became pending.
    if (Buyers::Payment(product) == pending.Uid) store_->Consume(product);
    if (ProfileCloudService::Current()) ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::ForceUpload);
}

// ---- pending purchases

void IapManager::Offer(const std::string& key) {
    if (!IsIslandReady() || LoginService::WillChoose() || !Saved<PendingIapSaveComponent>()->PendingIaps.contains(key))
        return;
    const bool has_it = PaidGoods::IsOwned(PendingIapSaveComponent::ProductOf(key));
    Message{.Title = LocalizationService::Get(has_it ? "common.message.message" : "window.restore.purchase.title"),
            .Text = LocalizationService::Get(std::string("window.restore.purchase.") + (has_it ? "twice" : "message")),
            .OnAccept = Message::Nothing(),
            .OnClosePermanent = {this,
                                 [this, key] {
                                     const auto provide = [this, key](bool may) {
                                         if (may) Provide(key, Drawing::screen * 0.5F);
                                     };
                                     LoginService::ChooseFirst(ILogin::Ask::Anew, {this, provide});
                                 }}}
        .Show();
}
void IapManager::Restore(Later<bool> on_end) {
    constexpr double kPatience = 10;  // In seconds.
    on_restored_ = std::move(on_end);
    has_found_ = has_heard_ = false;
    if (!Native::Side().Online() || !store_->IsOpen()) return OnRestored(false);
    Waiting{}.Show();
    Tween::Kill(this);
    Tween(this).RealTime().Wait(kPatience).Call([this] { OnRestored(false); });
    store_->RestorePurchases();
}
void IapManager::OnRestored(bool heard) {
    // If Restore() isn't running, the game has asked the store by itself, and no callback waits for the result.
    if (!on_restored_) return;
    Tween::Kill(this);
    Waiting::Hide();
    const auto save = Saved<PendingIapSaveComponent>();
    const bool owes = save && !save->PendingIaps.empty();
    const bool found = has_found_ || !paid_.empty() || owes;
    const bool is_kept = LoginService::IsChoiceBlocked();
    const bool waits =
        owes && (is_kept || std::ranges::none_of(save->PendingIaps, [](auto& one) { return CanSettle(one.first); }));
    if (!waits && (found || heard)) return on_restored_.Once(found);
    on_restored_ = {};
    if (!waits) return TellStoreIsSilent();
    // The player has a pending purchase, but can't have the goods yet. For example, a second extra builder can't come
    // before the first one leaves.
    Message::Tell(LocalizationService::Get(is_kept ? "window.progress.save.waits" : "iap.failed.message"));
}

Routine RestoredPurchasesProvider::Look() {
    while (store_) {
        Guarded([this] { store_->EachSecond(); });
        co_await RealSeconds(1);
    }
}
