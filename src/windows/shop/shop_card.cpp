#include "windows/shop/shop_card.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "economy/store.h"
#include "trade/flights.h"
#include "ui/button_look.h"
#include "ui/confirmation.h"
#include "ui/ui_manager.h"

static const InTemplates<ShopCard, AnyListItem> registered("ShopCard");

void ShopCard::Describe(Fields<ShopCard>& f) {
    f.Bind("name", &ShopCard::name_).Bind("green", &ShopCard::green_).Bind("goods", &ShopCard::goods_);
    f.Bind("goods/icon", &ShopCard::icon_).Bind("goods/amount", &ShopCard::amount_);
    f.Bind("goods/extra/label", &ShopCard::extra_).Bind("lock", &ShopCard::lock_);
    f.Bind("buy", &ShopCard::buy_).Bind("closed", &ShopCard::closed_);
    f.Bind("sticker/seal", &ShopCard::seal_).Bind("sticker/label", &ShopCard::sticker_);
}
void ShopCard::OnCreated() {
    buy_->OnClick.Connect(this, [this] {
        if (!busy_) OnClick();
    });
}

void ShopCard::OnFill() {
    const auto& def = Item();
    busy_ = gone_ = false;
    green_->SetActive(false);
    name_->SetText(LocalizationService::Get(def.Name, def.Name));
    icon_->SetSprite(def.Icon);
    amount_->SetText(def.Products.size() > 1 ? LocalizationService::Get("common.message.sale")
                                             : CurrencyText::Of(def.Products));
    extra_->Owner()->Parent()->SetActive(!def.Extras.empty());
    extra_->SetText("+" + CurrencyText::Of(def.Extras));
    const bool best = def.Tag == ShopTag::Best;
    ShowSticker(def.Tag == ShopTag::None
                    ? ""
                    : LocalizationService::Get(best ? "window.shop.tag.best" : "window.shop.tag.popular"),
                best);
    Refresh();
}
void ShopCard::ShowSticker(const std::string& text, bool green) {
    sticker_->Owner()->Parent()->SetActive(!text.empty());
    sticker_->SetText(text);
    sticker_->SetStyle(green ? 19 : 14);
    seal_->SetSprite(green ? "shopSale_green" : "shopSale_yellow");
}

ShopCard::State ShopCard::Now() const {
    const auto& currency = Item().Price.Currency;
    if (currency.empty() || (currency == Currency::Cash && StoreService::PriceText(Item().PurchaseKey).empty()))
        return State::NotSold;
    return gone_ ? State::Gone : State::OnSale;
}
std::string ShopCard::ButtonText() const {
    const auto price = Price();
    if (price.Currency == Currency::Cash) return StoreService::PriceText(Item().PurchaseKey);
    if (price.Amount == 0) return LocalizationService::Get("common.button.claim");
    return Format(LocalizationService::Get("common.button.buy", "{0}"), CurrencyText::Of(price));
}
std::string ShopCard::ClosedText(State state) const {
    return LocalizationService::Get(state == State::Locked ? "window.shop.energy.item.locked"
                                    : state == State::Gone ? "window.shop.energy.item.claimed"
                                                           : "common.message.comingSoon");
}
void ShopCard::Refresh() {
    const auto state = Now();
    const bool on_sale = state == State::OnSale, locked = state == State::Locked;
    buy_->Owner()->SetActive(on_sale);
    closed_->Owner()->SetActive(!on_sale);
    goods_->SetAlpha(on_sale ? 1 : 0.5F);
    icon_->Owner()->SetActive(!locked);
    lock_->SetActive(locked);
    if (!on_sale) return SetText(*closed_, ClosedText(state));
    SetText(*buy_, ButtonText());
    SetColor(*buy_, Price().Amount == 0 ? ButtonColor::Green : ButtonColor::Blue);
}

std::vector<CurrencyPair> ShopCard::Goods() const {
    auto goods = Item().Products;
    goods.insert(goods.end(), Item().Extras.begin(), Item().Extras.end());
    return goods;
}
void ShopCard::OnClick() {
    const auto price = Price();
    if (price.Currency == Currency::Cash) BuyForMoney();
    else if (!CurrencyHelper::IsCanPurchase(price, true, {this, [this] { Buy(buy_->Owner()); }})) return;
    else if (price.Currency == Currency::Crystals && price.Amount > 0) Ask();
    else Buy(buy_->Owner());
}
void ShopCard::Ask() {
    busy_ = true;
    const auto& def = Item();
    const std::string name = LocalizationService::Get(def.Name, def.Name);
    UIService::Current()->ShowWindow(Confirmation{.Title = LocalizationService::Get("window.confirmation.title"),
                                                  .Message = LocalizationService::Get("window.confirmation.message"),
                                                  .Icon = def.Icon,
                                                  .ProductName = name,
                                                  .ProductAmount = CurrencyText::Of(def.Products),
                                                  .Price = Price(),
                                                  .OnAccept = {this, &ShopCard::Buy},
                                                  .OnCancel = {this, [this] { busy_ = false; }}});
}
// Buys the product. Also called later, when the player has bought the missing currency: the shop may be closed by then.
void ShopCard::Buy(Handle<SceneObject> from) {
    busy_ = false;
    const auto* window = Window::Of(*Owner());
    if (!window || !window->IsOpen() || Now() != State::OnSale) return;
    const auto goods = CurrencyHelper::Buy(Goods(), Price());
    if (!goods) return;
    goods->Fly(ScreenPoint(*(from ? from : Handle(buy_->Owner()))->box));
    OnBought();
}

void ShopCard::BuyForMoney() {
    busy_ = true;
    StoreService::Current()->Buy(Item().PurchaseKey, ScreenPoint(*buy_->Owner()->box), {this, [this](bool paid) {
                                                                                            busy_ = false;
                                                                                            if (paid) OnBought();
                                                                                        }});
}

void ShopCard::OnBought() {
    gone_ = !Item().IsPermanent;
    Refresh();
}
