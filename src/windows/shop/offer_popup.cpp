#include "windows/shop/offer_popup.h"
#include "core/game_time.h"
#include "core/localization.h"
#include "economy/store.h"
#include "trade/flights.h"

static const InTemplates<OfferPopup, Popup> registered("OfferPopup");

void OfferPopup::Describe(Fields<OfferPopup>& f) {
    f.Bind("#buyLabel", &OfferPopup::buy_label_).Bind("#sale", &OfferPopup::sale_).Bind("#timer", &OfferPopup::time_);
    f.Bind("#priceReal", &OfferPopup::price_).Bind("#priceFake", &OfferPopup::old_price_);
    f.Bind("#fakePriceContainer", &OfferPopup::old_price_place_).Bind("#btnBuy", &OfferPopup::buy_);
    f.Handler("OnClickToBuy", &OfferPopup::OnClickToBuy);
}

const OfferDef* OfferPopup::Follow(const std::string& uid) {
    uid_ = uid;
    busy_ = false;
    offers_ = GameData<OfferDataManager>();
    const auto* def = offers_ ? offers_->GetOfferDef(uid) : nullptr;
    if (!def) return nullptr;
    const auto before = def->SaleKey.empty() ? "" : StoreService::PriceText(def->SaleKey);
    old_price_place_->SetActive(!before.empty());
    old_price_->SetText(before);
    price_->SetText(StoreService::PriceText(def->PurchaseKey));
    buy_label_->SetText(LocalizationService::Get("common.button.buyNow"));
    ticks_ = offers_->OnSecond.Connect(this, &OfferPopup::ShowTime);
    changes_ = offers_->OnChanged.Connect(this, [this] {
        if (!IsThere()) Close();
    });
    ShowTime();
    return def;
}
void OfferPopup::Unfollow() {
    ticks_.Stop();
    changes_.Stop();
}
bool OfferPopup::IsThere() const { return offers_ && offers_->IsOfferActive(uid_); }
void OfferPopup::ShowTime() {
    if (const auto end = offers_->EndOf(uid_))
        time_->SetText(DateTimeExtension::GetTimeLeftText(
            *end, true, {.icon = true, .format = "{0} {1}", .colon = false, .days = true, .two_numbers = true}));
}
void OfferPopup::OnClickToBuy() {
    if (!IsThere()) return Close();
    const auto* def = offers_->GetOfferDef(uid_);
    const auto store = StoreService::Current();
    if (!def || !store || std::exchange(busy_, true)) return;
    offers_->Choose(uid_, OfferDataManager::kPlace);
    store->Buy(def->PurchaseKey, ScreenPoint(*buy_->Owner()->box), {this, [this](bool) { busy_ = false; }});
}
