// An offer: what it holds, who speaks for it, how long it is there, and what it costs. One without a time is gone for
// good once it is declined, so the player is asked.
#include "board/piece_type.h"
#include "core/game_time.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "economy/store.h"
#include "engine/scene/moves.h"
#include "monetization/offer_data_manager.h"
#include "quests/islanders.h"
#include "trade/flights.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/list.h"
#include "ui/message.h"
#include "ui/ui_manager.h"
#include "windows/shop/islander_at_side.h"
#include "world/chances.h"

namespace {
class SpecialOfferReward : public ListItem<OfferDef::Reward> {
public:
    static void Describe(Fields<SpecialOfferReward>& f) {
        f.Bind("#anchor", &SpecialOfferReward::icon_).Bind("#amount", &SpecialOfferReward::amount_);
        f.Bind("#infoButtonContainer", &SpecialOfferReward::info_)
            .Handler("OnClickInfo", &SpecialOfferReward::OnClickInfo);
    }
    void OnFill() override {
        const auto& [currency, amount, icon] = Item();
        const int piece = PieceType::Parse(currency);
        icon_->Show(!icon.empty() ? icon : CurrencyText::Icon(currency));
        amount_->SetText((piece == PieceType::None ? "" : "x") + std::to_string(amount));
        info_->SetActive(PieceType::Is(piece, PieceTypeFilter::Chest));
    }
    void OnClickInfo() { UIService::Current()->ShowWindow(ChancesOf(PieceType::Parse(Item().Currency))); }

private:
    Handle<Icon> icon_;
    Handle<Label> amount_;
    Handle<SceneObject> info_;
};
const InTemplates<SpecialOfferReward> reward("SpecialOfferReward");

class SpecialOfferWindow : public Showing<SpecialOffer, Popup> {
public:
    static void Describe(Fields<SpecialOfferWindow>& f) {
        using Self = SpecialOfferWindow;
        f.Bind("#message", &Self::message_).Bind("#buyLabel", &Self::buy_label_).Bind("#sale", &Self::sale_);
        f.Bind("#timer", &Self::time_).Bind("#oneTimeOfferText", &Self::once_).Bind("#price", &Self::price_);
        f.Bind("#priceReal", &Self::real_price_).Bind("#priceFake", &Self::fake_price_);
        f.Bind("#saleContainer", &Self::sale_place_).Bind("#shineContainer", &Self::shine_);
        f.Bind("#fakePriceContainer", &Self::fake_price_place_).Bind("#realPriceContainer", &Self::real_price_place_);
        f.Bind("#priceContainer", &Self::price_place_).Bind("#timerContainer", &Self::time_place_);
        f.Bind("#oneTimeOfferTextContainer", &Self::once_place_).Bind("#btnBuy", &Self::buy_);
        f.Bind("#titleBackOne", &Self::ribbon_).Bind("#titleBackTwo", &Self::plate_);
        f.Bind("#elementsContentOne", &Self::one_).Bind("#elementsContentTwo", &Self::two_);
        f.Bind("#elementsContentThree", &Self::three_).Bind("#hero", &Self::hero_);
        f.Handler("OnClickToBuy", &Self::OnClickToBuy);
    }
    void OnShow() override {
        busy_ = false;
        const auto offers = GameData<OfferDataManager>();
        const auto* found = offers ? offers->GetOfferDef(Model().Uid) : nullptr;
        if (!found) return;
        const OfferDef& def = *found;
        const auto key = "window.specialoffer." + def.BaseUid();
        SetTitle(LocalizationService::Get(key + ".title"));
        message_->SetText(LocalizationService::Get(key + ".main"));
        buy_label_->SetText(LocalizationService::Get("common.button.buyNow"));
        ShowPrice(def);
        ShowSale(def.SaleDef);
        ShowRewards(def.RewardsDef);
        const auto* speaker = Islander::ByPiece(PieceType::Parse(def.Hero));
        hero_->Enter(speaker ? speaker->Id : def.Hero);
        ShowWhetherOnce(def.Duration <= 0);
        ShowTime();
        ticks_ = offers->OnSecond.Connect(this, &SpecialOfferWindow::ShowTime);
        changes_ = offers->OnChanged.Connect(this, [this] {
            if (!IsThere()) Close();
        });
    }
    void OnClickToBuy() {
        const auto offers = GameData<OfferDataManager>();
        const auto* def = offers ? offers->GetOfferDef(Model().Uid) : nullptr;
        const auto store = StoreService::Current();
        if (!def || !store || std::exchange(busy_, true)) return;
        store->Buy(def->PurchaseKey, ScreenPoint(*buy_->Where()->box), {this, [this](bool) { busy_ = false; }});
    }
    void OnBack() override {
        if (!busy_) Close();
    }
    void OnClose() override {
        ticks_.Stop();
        changes_.Stop();
        Tween::Kill(buy_);
        buy_->Where()->SetScale({1, 1, 1});
        hero_->Leave();
    }
    void OnClosed() override {
        if (is_once_ && IsThere()) AskToDecline(Model().Uid);
    }

private:
    bool IsThere() {
        const auto offers = GameData<OfferDataManager>();
        return offers && offers->IsOfferActive(Model().Uid);
    }
    void ShowPrice(const OfferDef& def) {
        const auto before = def.SaleKey.empty() ? "" : StoreService::PriceText(def.SaleKey);
        const auto now = StoreService::PriceText(def.PurchaseKey);
        fake_price_place_->SetActive(!before.empty());
        real_price_place_->SetActive(!before.empty());
        price_place_->SetActive(before.empty());
        fake_price_->SetText(before);
        real_price_->SetText(now);
        price_->SetText(now);
    }
    void ShowSale(const std::optional<OfferDef::Sale>& sale) {
        sale_place_->SetActive(sale.has_value());
        shine_->SetActive(sale.has_value());
        if (!sale) return;
        auto text = LocalizationService::Get(sale->Type == "Value" ? "window.specialoffer.tag.value"
                                                                   : "window.specialoffer.tag.percent");
        constexpr std::string_view kValue = "%value%";
        if (const auto at = text.find(kValue); at != text.npos)
            text.replace(at, kValue.size(), fmt::format("{}", sale->Value));
        sale_->SetText(text);
    }
    void ShowRewards(const std::vector<OfferDef::Reward>& rewards) {
        std::size_t places = 0;
        for (const auto& list : {one_, two_, three_}) {
            const bool fits = rewards.size() == ++places;
            list->Where()->SetActive(fits);
            if (fits) list->Fill<SpecialOfferReward>(rewards);
        }
    }
    void ShowWhetherOnce(bool once) {
        is_once_ = once;
        time_place_->SetActive(!once);
        once_place_->SetActive(once);
        for (const auto& part : {ribbon_, plate_}) part->SetColor(*Color::From(once ? "#FFB53A" : "#FF7E60"));
        once_->SetText(LocalizationService::Get("window.event.almost.mark"));
        if (!once) return;
        Tween(this).Tagged(buy_).Append(ScaleTo(buy_->Where(), 1.06, 0.5).Yoyo());
    }
    void ShowTime() {
        const auto offers = GameData<OfferDataManager>();
        if (const auto end = offers->EndOf(Model().Uid))
            time_->SetText(DateTimeExtension::GetTimeLeftText(
                *end, true, {.icon = true, .format = "{0} {1}", .colon = false, .days = true, .two_numbers = true}));
    }
    static void AskToDecline(const std::string& uid) {
        const auto again = [uid] {
            if (const auto offers = GameData<OfferDataManager>()) offers->ShowPopup(uid);
        };
        Message{.Title = LocalizationService::Get("window.specialoffer.reject.title"),
                .Text = LocalizationService::Get("window.specialoffer.reject.main"),
                .AcceptLabel = LocalizationService::Get("common.button.ok"),
                .CancelLabel = LocalizationService::Get("common.button.no"),
                .AcceptColor = ButtonColor::Red,
                .CancelColor = ButtonColor::Green,
                .OnAccept = Always{[uid] {
                    if (const auto offers = GameData<OfferDataManager>()) offers->EndOffer(uid, false);
                }},
                .OnCancel = Always{again},
                .OnClose = Always{again}}
            .Show();
    }
    Handle<Label> message_, buy_label_, sale_, time_, once_, price_, real_price_, fake_price_;
    Handle<SceneObject> sale_place_, shine_, fake_price_place_, real_price_place_, price_place_, time_place_,
        once_place_;
    Handle<Button> buy_;
    Handle<Image> ribbon_, plate_;
    Handle<List> one_, two_, three_;  // rewards
    Handle<IslanderAtSide> hero_;
    Connection ticks_, changes_;
    bool is_once_ = false, busy_ = false;
};
const InTemplates<SpecialOfferWindow, Popup> registered("SpecialOfferWindow");
}  // namespace
