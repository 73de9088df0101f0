#include "monetization/iap_manager.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/whole_save.h"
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

bool IslandStands() {
    const auto start = AsyncInitService::Current();
    const auto boards = BoardService::Current();
    const auto profile = ProfileService::Current();
    return (!start || start->IsAllComponentsInited()) && boards && boards->FirstBoard() && profile &&
           !profile->ReadOnly() && !LoginService::IsChoosing();
}
bool SaveNow() {
    WholeSave::Finish();
    return ProfileService::Current()->SaveNow().has_value();
}
// An island may be copied to another account of this device, with what it waits for.
bool WasProvidedHere(const std::string& payment) {
    return payment != PendingIap().Uid && Preferences::Text(kProvided, "").find(payment) != std::string::npos;
}
// What she had on another island is no payment of its own: where she has it, too, nobody has paid twice.
bool IsSettled(const std::pair<const std::string, PendingIap>& pending) {
    const auto& [key, payment] = pending;
    return WasProvidedHere(payment.Uid) ||
           (payment.Uid == PendingIap().Uid && PaidGoods::AreHad(PendingIapSaveComponent::ProductOf(key)));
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
    return PaidGoods::Of(product) || PaidGoods::AreHad(product);
}
}  // namespace

static bool WasHad(const std::string& payment) {
    return !payment.empty() &&
           (Holds(Saved<PendingIapSaveComponent>()->ProvidedUids, payment) || WasProvidedHere(payment));
}

IapManager::IapManager(std::shared_ptr<PurchaseController> store) : store_(std::move(store)) {
    store_->OnPaid.Connect(this, &IapManager::OnPaid);
    store_->OnFailed.Connect(this, &IapManager::OnFailed);
    store_->OnNotOwned.Connect(this, &IapManager::OnNotOwned);
    store_->OnPricesKnown.Connect(this, &IapManager::KeepPrices);
    store_->OnRestored.Connect(this, [this] { OnRestored(has_heard_); });
    Application::OnFocus.Connect(this, &IapManager::OnHere);
    Application::OnPause.Connect(this, [this](bool paused) { OnHere(!paused); });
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
    Answer(false);  // to the one before, if the store is silent
    asked_ = {std::string(product), from, std::move(on_end)};
    const auto no = [this](const char* why) {
        if (why) Tell(why);
        Answer(false);
    };
    if (!Native::Side().Online() || !store_->IsOpen()) {
        TellStoreIsSilent();
        return no(nullptr);
    }
    if (!IslandStands() || !PaidGoods::Of(product)) return no("iap.failed");
    if (LoginService::ChooseNow()) return no(nullptr);
    if (Saved<PendingIapSaveComponent>()->PendingIaps.contains(product)) {
        // Neither the store's silence nor the next purchase ends this one.
        const auto provide = [this, asked = std::exchange(asked_, {})](bool may) {
            if (may) Provide(asked.Product, asked.From);
            asked.OnEnd(may);
        };
        return LoginService::ChooseFirst(ILogin::Ask::Anew, {this, provide});
    }
    if (LoginService::HasAnother() && LoginService::WillChoose()) {  // she would pay for what she can't have yet
        const auto buy = [this, asked = std::exchange(asked_, {})](bool may) {
            may ? Buy(asked.Product, asked.From, asked.OnEnd) : asked.OnEnd(false);
        };
        return LoginService::ChooseFirst(ILogin::Ask::IfUnknown, {this, buy});
    }
    if (!SaveNow()) {
        ProfileService::Current()->TellNotSaved();
        return no(nullptr);
    }
    if (WasHad(Buyers::Payment(product))) store_->Consume(product);  // it couldn't be saved when she got it
    if (!store_->CanPurchase(product)) return no("iap.failed");
    Waiting{.IsOverOnFocus = true}.Show();
    Buyers::Remember(product);
    store_->Purchase(product);
}
void IapManager::Answer(bool paid) { std::exchange(asked_, {}).OnEnd(paid); }

void IapManager::OnFailed(const std::string& product) {
    Buyers::Refuse(product.empty() ? asked_.Product : product);
    if (asked_.Product.empty() || (!product.empty() && product != asked_.Product)) return;
    if (!Holds(paid_, asked_.Product)) GiveUp();  // else it said the opposite before, and she only waits for a server
}
void IapManager::GiveUp() {
    constexpr int kMoment = 2;
    if (asked_.She == Purchase::IsBack && asked_.Silence > kMoment) return Answer(false);  // she plays on
    Waiting::Hide();
    Answer(false);
    Tell("iap.failed");
}

void IapManager::OnPaid(const std::string& product) {
    if (!Holds(paid_, product)) paid_.push_back(product);
    if (product != asked_.Product) return Settle();
    const auto settle = [this](bool is_only_island) {
        asked_.IsOnlyIsland = is_only_island;
        Settle();
    };
    LoginService::ChooseFirst(ILogin::Ask::Anew, {this, settle});
}
void IapManager::OnHere(bool is_here) {
    asked_.She = is_here ? Purchase::IsBack : Purchase::IsAway;
    asked_.Silence = 0;
}
void IapManager::EachSecond() {
    constexpr int kPatience = 60, kIsBack = 10;  // by then the store was asked again
    store_->AskAgain();
    const bool is_silent = !asked_.Product.empty() && !Holds(paid_, asked_.Product) && asked_.She != Purchase::IsAway;
    if (is_silent && ++asked_.Silence > (asked_.She == Purchase::IsBack ? kIsBack : kPatience)) GiveUp();
    Settle();
}
void IapManager::Settle() {
    if (!IslandStands()) return;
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
    if (product == asked_.Product && LoginService::IsKeptFromChoosing()) {  // that may take long: it becomes pending
        Waiting::Hide();
        Answer(false);
    }
    const bool is_asked = product == asked_.Product;
    // With two islands, or while a server has yet to say whether there are, it might go with one that she gives up.
    if (is_asked && (LoginService::ChooseNow() || (LoginService::WillChoose() && !asked_.IsOnlyIsland)))
        return paid_.push_back(std::move(product));
    if (is_asked) Waiting::Hide();
    const auto payment = Buyers::Told(product);
    if (Buyers::KeepForBuyer(product)) return store_->Consume(product);
    if (WasHad(payment)) {
        if (SaveNow()) store_->Consume(product);
        return;
    }
    has_found_ = true;
    ProfileService::Current()->CurrentProfile()->BaseInformation()->IsPayer = true;
    save->Owe(product, {IapCollection::GetStoreId(product), {}, payment});
    if (is_asked && PaidGoods::Of(product)) {
        Provide(product, asked_.From);
        return Answer(true);
    }
    if (SaveNow()) store_->Consume(product);
    if (is_asked) Answer(false);
}
void IapManager::OnNotOwned(const std::string& product) {
    has_heard_ = true;
    if (Buyers::Forget(product)) std::erase(paid_, product);  // else another device has taken it since
}

// Goods and number change in one step, so no save holds one without the other.
void IapManager::Provide(std::string key, Vec2 from) {
    const auto product = PendingIapSaveComponent::ProductOf(key);
    const auto give = PaidGoods::Of(product);
    const auto save = Saved<PendingIapSaveComponent>();
    const auto found = save->PendingIaps.find(key);
    if (!CanSettle(key) || found == save->PendingIaps.end()) return;
    const PendingIap pending = found->second;
    save->PendingIaps.erase(found);
    if (pending.Uid != PendingIap().Uid) save->ProvidedUids.push_back(pending.Uid);
    ProfileService::Current()->CurrentProfile()->BaseInformation()->AddPurchase(IapCollection::GetStoreId(product));
    if (const auto ads = AdsService::Current()) ads->SetPlayer();
    if (give) Guarded([&] { give(from); });
    // The device may have forgotten her since she signed in.
    const bool is_guest = !LoginService::IsAnybodyIn() && ProfileSlots::ActiveSlotId() == ProfileSlots::DEFAULT_SLOT_ID;
    if (!is_guest && !PaidGoods::AreHad(product)) save->UnsentIaps.push_back(pending);
    SomethingToSave();
    if (!SaveNow()) return;  // the store still remembers it
    RememberProvided(pending.Uid);
    if (Buyers::Payment(product) == pending.Uid) store_->Consume(product);  // else it was forgotten long ago
    if (ProfileCloudService::Current()) ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::ForceUpload);
}

// ---- what she has not got yet

void IapManager::Offer(const std::string& key) {
    if (!IslandStands() || LoginService::WillChoose() || !Saved<PendingIapSaveComponent>()->PendingIaps.contains(key))
        return;
    const bool has_it = PaidGoods::AreHad(PendingIapSaveComponent::ProductOf(key));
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
    constexpr double kPatience = 10;  // seconds, for a store that doesn't answer
    on_restored_ = std::move(on_end);
    has_found_ = has_heard_ = false;
    if (!Native::Side().Online() || !store_->IsOpen()) return OnRestored(false);
    Waiting{}.Show();
    Tween::Kill(this);
    Tween(this).RealTime().Wait(kPatience).Call([this] { OnRestored(false); });
    store_->RestorePurchases();
}
void IapManager::OnRestored(bool heard) {
    if (!on_restored_) return;  // the store has told it at the start
    Tween::Kill(this);
    Waiting::Hide();
    const auto save = Saved<PendingIapSaveComponent>();
    const bool owes = save && !save->PendingIaps.empty();
    const bool found = has_found_ || !paid_.empty() || owes;
    const bool is_kept = LoginService::IsKeptFromChoosing();
    const bool waits =
        owes && (is_kept || std::ranges::none_of(save->PendingIaps, [](auto& one) { return CanSettle(one.first); }));
    if (!waits && (found || heard)) return on_restored_.Once(found);
    on_restored_ = {};
    if (!waits) return TellStoreIsSilent();
    // A builder comes when the other has left, say.
    Message::Tell(LocalizationService::Get(is_kept ? "window.progress.save.waits" : "iap.failed.message"));
}

Routine RestoredPurchasesProvider::Look() {
    while (store_) {
        Guarded([this] { store_->EachSecond(); });
        co_await RealSeconds(1);
    }
}
