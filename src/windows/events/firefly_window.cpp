// Gifts of a firefly: the player picks one, watches a video, and gets it.
#include "board/piece_type.h"
#include "core/localization.h"
#include "economy/ads.h"
#include "economy/currency_helper.h"
#include "progress/characters.h"
#include "trade/reward_pieces.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/list.h"
#include "ui/message.h"
#include "ui/ui_manager.h"
#include "world/chances.h"
#include "world/firefly_gifts.h"

namespace {
struct GiftToPick {
    FireflyGift gift;
    Later<> on_pick;
};

class GiftCard : public ListItem<GiftToPick> {
public:
    static void Describe(Fields<GiftCard>& f) {
        f.Bind("name", &GiftCard::name_).Bind("icon", &GiftCard::icon_).Bind("amount", &GiftCard::amount_);
        f.Bind("btnBuy", &GiftCard::buy_).Handler("OnBuy", &GiftCard::OnBuy).Handler("OnInfo", &GiftCard::OnInfo);
    }
    void OnFill() override {
        const auto& [currency, amount] = Item().gift.Reward;
        const auto islanders = GameData<CharactersDataManager>();
        const bool all_awake = PieceType::Is(PieceType::Parse(currency), PieceTypeFilter::Artifact) && islanders &&
                               islanders->GetLockedCharacters().empty();
        const auto key = "piece.name." + currency;
        name_->SetText(LocalizationService::Get(key, key));
        icon_->Show(currency);
        icon_->SetSepia(all_awake);
        amount_->SetText("x" + std::to_string(amount));
        SetText(*buy_, LocalizationService::Get(all_awake ? "window.flyingAd.item.locked" : "common.button.ad"));
        SetColor(*buy_, all_awake ? ButtonColor::Grey : ButtonColor::Green);
        buy_->Where()->box->interactive = !all_awake;
    }
    void OnBuy() { Item().on_pick(); }
    void OnInfo() {
        const int type = PieceType::Parse(Item().gift.Reward.Currency);
        if (PieceType::Is(type, PieceTypeFilter::Chest)) {
            UIService::Current()->ShowWindow(ChancesOf(type));
            return;
        }
        Message{.Title = LocalizationService::Get("window.market.description.title"),
                .Text = LocalizationService::Get(Item().gift.Description, Item().gift.Description),
                .OnAccept = Message::Nothing()}
            .Show();
    }

private:
    Handle<Label> name_, amount_;
    Handle<Icon> icon_;
    Handle<Button> buy_;
};
const InTemplates<GiftCard> item("FireflyGiftCard");

class FireflyAdWindow : public Showing<FireflyOffer, Popup> {
public:
    static void Describe(Fields<FireflyAdWindow>& f) {
        f.Bind("#message", &FireflyAdWindow::message_).Bind("panel/content/gifts", &FireflyAdWindow::gifts_);
    }
    void OnShow() override {
        picked_.reset();
        SetTitle(LocalizationService::Get("window.flyingAd.title"));
        message_->SetText(LocalizationService::Get("window.flyingAd.message"));
        std::vector<GiftToPick> all;
        for (const auto& gift : Model().Gifts) all.push_back({gift, {this, [this, gift] { Pick(gift); }}});
        gifts_->Fill<GiftCard>(all);
    }
    void Pick(const FireflyGift& gift) {
        if (picked_) return;
        picked_ = gift;
        Close();
    }
    void OnClosed() override {
        Model().OnClosed.Once();
        const auto picked = std::exchange(picked_, std::nullopt);
        const auto ads = AdsService::Current();
        if (!picked || !ads) return;
        ads->Play(AdPlace::FlyingReward,
                  {this,
                   [this, gift = *picked] {
                       Model().OnRewarded.Once();
                       if (const auto gifts = FireflyGiftsService::Current()) gifts->Forget();
                       RewardPieces::Give({gift.Reward});
                   }},
                  {});
    }

private:
    Handle<Label> message_;
    Handle<List> gifts_;
    std::optional<FireflyGift> picked_;
};
const InTemplates<FireflyAdWindow, Popup> registered("FireflyAdWindow");
}  // namespace
