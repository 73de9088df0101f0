// An offer: what it holds, who speaks for it, how long it is there, and what it costs. One without a time is gone once
// it is declined, perhaps for good, so the player is asked.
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
        ShowWhetherOnce(def->Duration <= 0);
    }
    void OnClose() override {
        Unfollow();
        Tween::Kill(buy_);
        buy_->Where()->SetScale({1, 1, 1});
        hero_->Leave();
    }
    void OnClosed() override {
        if (is_once_ && IsThere()) AskToDecline(Model().Uid, comes_again_);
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
            list->Where()->SetActive(fits);
            if (fits) list->Fill<OfferReward>(rewards);
        }
    }
    void ShowWhetherOnce(bool once) {
        is_once_ = once;
        shade->interactive = !once;  // a tap beside it would be an answer
        time_place_->SetActive(!once);
        once_place_->SetActive(once && !comes_again_);  // it says: now or never
        goods_->SetAt({0, comes_again_ ? -36.F : 0});   // into the middle of what that leaves
        for (const auto& part : {ribbon_, plate_}) part->SetColor(*Color::From(once ? "#FFB53A" : "#FF7E60"));
        once_->SetText(LocalizationService::Get("window.event.almost.mark"));
        if (!once) return;
        Tween(this).Tagged(buy_).Append(ScaleTo(buy_->Where(), 1.06, 0.5).Yoyo());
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
    Handle<List> one_, two_, three_;  // rewards
    Handle<IslanderAtSide> hero_;
    bool is_once_ = false, comes_again_ = false;
};
const InTemplates<SpecialOfferWindow, OfferPopup> registered("SpecialOfferWindow");
}  // namespace
