#include "windows/shop/crystal_shop.h"
#include <algorithm>
#include "board/piece_type.h"
#include "core/currency.h"
#include "core/game_time.h"
#include "core/localization.h"
#include "ui/ui_manager.h"
#include "windows/shop/offer_reward.h"
#include "windows/shop/shop_card.h"
#include "world/treasures/chances.h"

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

// A card that sells crystals, or an offer. An offer shows all its rewards and the time left.
class CrystalCard : public ShopCard {
public:
    static void Describe(Fields<CrystalCard>& f) {
        f.Bind("offer", &CrystalCard::offer_).Bind("offer/time", &CrystalCard::time_);
        f.Bind("offer/rewards/above", &CrystalCard::above_).Bind("offer/rewards/below", &CrystalCard::below_);
        f.Bind("offer/info", &CrystalCard::info_).Handler("OnClickInfo", &CrystalCard::OnClickInfo);
    }
    void OnFill() override {
        sold_ = false;
        ShopCard::OnFill();
        green_->SetActive(IsOffer());
        offer_->Owner()->SetActive(IsOffer());
        goods_->Owner()->SetActive(!IsOffer());
        name_->Owner()->SetActive(!IsOffer());
        if (!IsOffer()) return;
        ShowRewards(GameData<OfferDataManager>()->GetOfferDef(Item().Name)->RewardsDef);
        SetOfferActive(true);
        Tick();
    }
    void Tick() {
        if (!IsOffer()) return;
        const auto end = GameData<OfferDataManager>()->EndOf(Item().Name);
        if (end) time_->SetText(DateTimeExtension::GetTimeLeftText(*end, true, {.colon = false, .days = true}));
        if (active_ != end.has_value()) SetOfferActive(end.has_value());
    }
    void OnClickInfo() { UIService::Current()->ShowWindow(ChancesOf(Title(), ChestsAmong(Item().Products))); }

protected:
    State Now() const override {
        const bool is_over = IsOffer() && !GameData<OfferDataManager>()->IsOfferActive(Item().Name);
        return is_over ? State::Gone : ShopCard::Now();
    }
    std::string ClosedText(State state) const override {
        return sold_ ? LocalizationService::Get("common.message.sold") : ShopCard::ClosedText(state);
    }
    void OnBought() override {
        if (IsOffer()) {
            sold_ = true;
            time_->SetText(LocalizationService::Get("window.shop.offer.thank"));
            Refresh();
        } else ShopCard::OnBought();
        const auto is_piece = [](const auto& pair) { return PieceType::Parse(pair.Currency) != PieceType::None; };
        auto* window = Owner()->GetAbove<CrystalShopWindow>();
        if (window && (window->Model().IsSingle || std::ranges::any_of(Goods(), is_piece))) window->Close();
    }

    void OnClick() override {
        if (IsOffer()) GameData<OfferDataManager>()->Choose(Item().Name, "shop_premium_offer");
        ShopCard::OnClick();
    }

private:
    bool IsOffer() const { return Item().Uid == Currency::Offer; }
    std::string Title() const {
        const auto* def = GameData<OfferDataManager>()->GetOfferDef(Item().Name);
        return LocalizationService::Get("window.specialoffer." + def->BaseUid() + ".title");
    }
    void SetOfferActive(bool active) {
        active_ = active;
        offer_->SetAlpha(active ? 1 : 0.5F);
        Refresh();
    }
    // Shows the rewards in two rows. If their number is odd, the lower row has one more.
    void ShowRewards(const std::vector<OfferDef::Reward>& all) {
        const auto half = all.begin() + static_cast<std::ptrdiff_t>(all.size() / 2);
        above_->Fill<OfferReward>({all.begin(), half});
        below_->Fill<OfferReward>({half, all.end()});
        info_->SetActive(!ChestsAmong(Item().Products).empty());
    }
    Handle<Box> offer_;
    Handle<Label> time_;
    Handle<List> above_, below_;
    Handle<SceneObject> info_;
    bool active_ = true, sold_ = false;
};
const InTemplates<CrystalCard, ShopCard> crystal_card("CrystalCard");

// Active offers with a time limit, as products of this shop. Sorted by end time.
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
