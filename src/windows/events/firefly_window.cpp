// Shows the gifts of a firefly: the player picks one, watches a video ad, and gets the gift.
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/localization.h"
#include "economy/ads.h"
#include "progress/characters.h"
#include "trade/reward_pieces.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/list.h"
#include "ui/message.h"
#include "ui/ui_manager.h"
#include "world/sky/firefly_gifts.h"
#include "world/treasures/chances.h"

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
        SetText(*buy_, all_awake ? LocalizationService::Get("window.flyingAd.item.locked")
                                 : "<sprite name=icon_AD> " + LocalizationService::Get("common.button.ad"));
        SetColor(*buy_, all_awake ? ButtonColor::Grey : ButtonColor::Green);
        buy_->Owner()->box->interactive = !all_awake;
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
const InTemplates<GiftCard> gift_card("FireflyGiftCard");

class FireflyAdWindow : public Showing<FireflyOffer, Popup> {
public:
    static void Describe(Fields<FireflyAdWindow>& f) {
        f.Bind("#message", &FireflyAdWindow::message_).Bind("panel/content/gifts", &FireflyAdWindow::gifts_);
    }
    void OnShow() override {
        picked_ = -1;
        SetTitle(LocalizationService::Get("window.flyingAd.title"));
        message_->SetText(LocalizationService::Get("window.flyingAd.message"));
        std::vector<GiftToPick> all;
        for (const auto& gift : Model().Gifts)
            all.push_back({gift, {this, [this, index = static_cast<int>(all.size())] { Pick(index); }}});
        gifts_->Fill<GiftCard>(all);
    }
    void Pick(int index) {
        if (picked_ >= 0) return;
        picked_ = index;
        Close();
    }
    void OnClosed() override {
        Model().OnClosed.Once();
        const auto ads = AdsService::Current();
        if (picked_ < 0 || !ads) return Report(Model().Gifts, -1);
        // The player gets the gift after the video ad even if this window no longer exists by then.
        ads->Play(AdPlace::FlyingReward, Always{[offer = std::make_shared<FireflyOffer>(Model()), index = picked_] {
                      offer->OnRewarded.Once();
                      Report(offer->Gifts, index);
                      if (const auto gifts = FireflyGiftsService::Current()) gifts->Forget();
                      RewardPieces::Give({offer->Gifts[static_cast<std::size_t>(index)].Reward});
                  }},
                  {});
    }

private:
    static void Report(const std::vector<FireflyGift>& gifts, int picked) {
        std::vector<CurrencyPair> offered;
        for (const auto& gift : gifts) offered.push_back(gift.Reward);
        AnalyticsService::Current()->SendFireflyAd(offered, picked);
    }
    Handle<Label> message_;
    Handle<List> gifts_;
    int picked_ = -1;
};
const InTemplates<FireflyAdWindow, Popup> registered("FireflyAdWindow");
}  // namespace
