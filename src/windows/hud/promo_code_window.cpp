// Shows the present for a promo code, or explains why there is none. The player gets the present when the window
// closes, even if they haven't clicked the button.
#include "core/analytics.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "live/promo_codes.h"
#include "pieces/reward_value.h"
#include "trade/flights.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/window.h"

namespace {
class PromoCodeWindow : public Showing<PromoCodeModel, Popup> {
public:
    static void Describe(Fields<PromoCodeWindow>& f) {
        f.Bind("#message", &PromoCodeWindow::message_).Bind("#iconAnchor", &PromoCodeWindow::icon_);
        f.Bind("#rewardLabel", &PromoCodeWindow::reward_).Bind("#btnAccept", &PromoCodeWindow::accept_);
        f.Bind("#delimiterImageAndReward", &PromoCodeWindow::above_reward_);
        f.Bind("#delimiterImageAndButton", &PromoCodeWindow::above_button_);
        f.Handler("OnClick", &PromoCodeWindow::OnClick);
    }
    void OnShow() override {
        const bool gift = !Model().Reward.empty();
        SetTitle(Model().Title);
        message_->SetText(Model().Message);
        icon_->Show(Model().Icon);
        reward_->SetText(RewardValue::Text({Model().Reward}));
        reward_->Owner()->SetActive(gift);
        above_reward_->Owner()->SetActive(gift);
        above_button_->Owner()->SetActive(!gift);
        SetText(*accept_, LocalizationService::Get(gift ? "common.button.claim" : "common.button.ok"));
    }
    void OnClick() { Close(); }
    void OnClose() override {
        const auto rewards = std::exchange(Model().Reward, {});
        const auto links = DeepLinkService::Current();
        if (rewards.empty() || !links || !links->Pending(Model().Link)) return;
        links->Consume(Model().Link);
        CurrencyHelper::Grant(rewards)->Fly(ScreenPoint(*accept_->Owner()->box));
        auto currencies = rewards;
        std::erase_if(currencies, [](const auto& one) { return !Currency::GetCurrencyDef(one.Currency); });
        if (!currencies.empty()) AnalyticsService::Current()->SendPurchase("promocode", "gift", {}, currencies);
    }

private:
    Handle<Label> message_, reward_;
    Handle<Icon> icon_;
    Handle<Button> accept_;
    Handle<Box> above_reward_, above_button_;
};
const InTemplates<PromoCodeWindow, Popup> registered("PromoCodeWindow");
}  // namespace
