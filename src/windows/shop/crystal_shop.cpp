#include "windows/shop/crystal_shop.h"
#include <algorithm>
#include "core/currency.h"
#include "core/game_time.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "monetization/offer_data_manager.h"
#include "ui/ui_manager.h"
#include "windows/shop/shop_card.h"

namespace {
class CrystalShopWindow : public Showing<CrystalShop, Popup> {
public:
    static void Describe(Fields<CrystalShopWindow>& f) {
        f.Bind("panel/content/message", &CrystalShopWindow::message_);
        f.Bind("panel/content/inset/list/content", &CrystalShopWindow::cards_);
    }
    void OnShow() override;
    void OnClose() override { seconds_.Stop(); }

private:
    Handle<Label> message_;
    Handle<List> cards_;
    Connection seconds_;
};
const InTemplates<CrystalShopWindow, Popup> registered("CrystalShopWindow");

// Crystals, or an offer with its time.
class CrystalCard : public ShopCard {
public:
    static void Describe(Fields<CrystalCard>& f) {
        f.Bind("time", &CrystalCard::time_place_).Bind("time/label", &CrystalCard::time_);
    }
    void OnFill() override {
        ShopCard::OnFill();
        time_place_->SetActive(IsOffer());
        if (!IsOffer()) return;
        name_->SetText(LocalizationService::Get("window.specialoffer." + Item().Name + ".title"));
        amount_->SetText(CurrencyText::Of(Item().Products));
        Tick();
    }
    void Tick() {
        if (!IsOffer()) return;
        const auto end = GameData<OfferDataManager>()->EndOf(Item().Name);
        if (end) time_->SetText(DateTimeExtension::GetTimeLeftText(*end, true, {.icon = true, .format = "{0} {1}"}));
        if (std::exchange(there_, end.has_value()) != there_) Refresh();
    }

protected:
    State Now() const override {
        const bool is_over = IsOffer() && !GameData<OfferDataManager>()->IsOfferActive(Item().Name);
        return is_over ? State::Gone : ShopCard::Now();
    }
    void OnBought() override {
        if (IsOffer()) Refresh();  // it was reported as it was handed out
        else ShopCard::OnBought();
        auto* window = Where()->GetAbove<CrystalShopWindow>();
        if (window && window->Model().IsSingle) window->Close();
    }

private:
    bool IsOffer() const { return Item().Uid == Currency::Offer; }
    Handle<SceneObject> time_place_;
    Handle<Label> time_;
    bool there_ = true;
};
const InTemplates<CrystalCard, ShopCard> card("CrystalCard");

// Those with a time, the one that ends soonest first.
std::vector<ShopDef> Offers() {
    const auto offers = GameData<OfferDataManager>();
    auto all = offers ? offers->GetCurrentFieldActiveOffers() : std::vector<const OfferDef*>();
    std::erase_if(all, [&](const auto* def) { return !offers->EndOf(def->Uid); });
    std::ranges::stable_sort(all, {}, [&](const auto* def) { return *offers->EndOf(def->Uid); });
    std::vector<ShopDef> cards;
    for (const auto* def : all) {
        auto& card = cards.emplace_back();
        card.Uid = Currency::Offer;
        card.Name = def->Uid;
        card.Icon = def->OfferIcon;
        card.PurchaseKey = def->PurchaseKey;
        card.Products = def->Rewards();
        card.Price = def->Price;
    }
    return cards;
}

void CrystalShopWindow::OnShow() {
    SetTitle(LocalizationService::Get("window.shop.crystals.title"));
    message_->SetText(LocalizationService::Get("window.shop.crystals.message"));
    auto goods = Offers();
    const auto catalogue = GameData<ShopDataManager>();
    if (catalogue) std::ranges::copy(catalogue->Products(Currency::Crystals), std::back_inserter(goods));
    cards_->Fill<CrystalCard>(goods);
    cards_->Scroll()->SetPosition({0, 1});
    if (const auto offers = GameData<OfferDataManager>())
        seconds_ = offers->OnSecond.Connect(this, [this] {
            for (int i = 0; i < cards_->Size(); ++i) cards_->At<CrystalCard>(i)->Tick();
        });
}
}  // namespace
