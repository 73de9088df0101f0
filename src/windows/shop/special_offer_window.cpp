// Window of an offer that an islander presents. If the offer has no time limit, closing the window declines it.
// Declined offers may never come again, so the player must confirm.
#include <fmt/format.h>
#include "board/piece_type.h"
#include "core/localization.h"
#include "engine/scene/moves.h"
#include "monetization/offer_kinds.h"
#include "quests/islanders.h"
#include "ui/button_look.h"
#include "ui/message.h"
#include "windows/shop/islander_at_side.h"
#include "windows/shop/offer_popup.h"
#include "windows/shop/offer_reward.h"

namespace {
class SpecialOfferWindow : public Showing<SpecialOffer, OfferPopup> {
public:
    static void Describe(Fields<SpecialOfferWindow>& f) {
        using Self = SpecialOfferWindow;
        f.Bind("#message", &Self::message_).Bind("#oneTimeOfferText", &Self::once_);
        f.Bind("#saleContainer", &Self::sale_place_).Bind("#shineContainer", &Self::shine_);
        f.Bind("#timerContainer", &Self::time_place_).Bind("#oneTimeOfferTextContainer", &Self::once_place_);
        f.Bind("#titleBackOne", &Self::ribbon_).Bind("#titleBackTwo", &Self::plate_);
        f.Bind("#elementsContentOne", &Self::one_).Bind("#elementsContentTwo", &Self::two_);
        f.Bind("#elementsContentThree", &Self::three_).Bind("#goods", &Self::goods_).Bind("#hero", &Self::hero_);
    }
    void OnShow() override {
        const auto* def = Follow(Model().Uid);
        if (!def) return;
        const auto key = "window.specialoffer." + def->BaseUid();
        SetTitle(LocalizationService::Get(key + ".title"));
        message_->SetText(LocalizationService::Get(key + ".main"));
        ShowSale(def->SaleDef);
        ShowRewards(def->RewardsDef);
        const auto* speaker = Islander::ByPiece(PieceType::Parse(def->Hero));
        hero_->Enter(speaker ? speaker->Id : def->Hero);
        const auto* kind = OfferKind::Of(def->BaseUid());
        comes_again_ = def->Duration <= 0 && kind && kind->ComesAgain;
        SetUntimed(def->Duration <= 0);
    }
    void OnClose() override {
        Unfollow();
        Tween::Kill(buy_);
        buy_->Owner()->SetScale({1, 1, 1});
        hero_->Leave();
    }
    void OnClosed() override {
        if (is_untimed_ && IsThere()) AskToDecline(Model().Uid, comes_again_);
    }

private:
    void ShowSale(const std::optional<OfferSale>& sale) {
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
            list->Owner()->SetActive(fits);
            if (fits) list->Fill<OfferReward>(rewards);
        }
    }
    void SetUntimed(bool untimed) {
        is_untimed_ = untimed;
        // Ignore taps beside the window if they would decline the offer.
        shade->interactive = !untimed;
        time_place_->SetActive(!untimed);
        once_place_->SetActive(untimed && !comes_again_);  // Says "Now or never!".
        goods_->SetAt({0, comes_again_ ? -36.F : 0});      // Centred if neither this text nor the time left is shown.
        for (const auto& part : {ribbon_, plate_}) part->SetColor(*Color::From(untimed ? "#FFB53A" : "#FF7E60"));
        once_->SetText(LocalizationService::Get("window.event.almost.mark"));
        if (!untimed) return;
        Tween(this).Tagged(buy_).Append(ScaleTo(buy_->Owner(), 1.06, 0.5).Yoyo());
        once_->SetColor(*Color::From("#FFE14D"));
        Tween(this).Tagged(buy_).Append(
            To(once_, &Renderer::GetColor, &Renderer::SetColor, *Color::From("#FF5A3C"), 0.3).Yoyo());
    }
    static void AskToDecline(const std::string& uid, bool comes_again) {
        const auto again = [uid] {
            if (const auto offers = GameData<OfferDataManager>()) offers->Open(uid);
        };
        Message{.Title = LocalizationService::Get("window.specialoffer.reject.title"),
                .Text = LocalizationService::Get(comes_again ? "window.specialoffer.reject.again"
                                                             : "window.specialoffer.reject.main"),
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
    Handle<Label> message_, once_;
    Handle<SceneObject> sale_place_, shine_, time_place_, once_place_;
    Handle<Box> goods_;
    Handle<Image> ribbon_, plate_;
    Handle<List> one_, two_, three_;  // For one, two and three rewards.
    Handle<IslanderAtSide> hero_;
    bool is_untimed_ = false, comes_again_ = false;
};
const InTemplates<SpecialOfferWindow, OfferPopup> registered("SpecialOfferWindow");
}  // namespace
