// Window with the rewards for something that the player has lost through an update (economy/compensations.h). Only the
// collect button closes it.
#include "core/analytics.h"
#include "core/localization.h"
#include "economy/compensations.h"
#include "economy/currency_helper.h"
#include "pieces/reward_value.h"
#include "trade/flights.h"
#include "ui/button_look.h"
#include "ui/window.h"

namespace {
class CompensationWindow : public Showing<Compensation, Popup> {
public:
    static void Describe(Fields<CompensationWindow>& f) {
        f.Bind("#message", &CompensationWindow::message_).Bind("#rewards", &CompensationWindow::rewards_);
        f.Bind("#collect", &CompensationWindow::collect_)
            .Handler("OnClickCollect", &CompensationWindow::OnClickCollect);
    }
    void OnShow() override {
        collected_ = false;
        const auto usual = LocalizationService::Get("window.migration.shuffle.message");
        SetTitle(LocalizationService::Get("window.migration.shuffle.title"));
        message_->SetText(LocalizationService::Get("message.compensation." + Model().Uid, usual));
        rewards_->SetText(RewardValue::Text(Model().Rewards));
        SetText(*collect_, LocalizationService::Get("common.button.collect"));
    }
    void OnBack() override {}
    void OnClickCollect() {
        if (std::exchange(collected_, true)) return;
        const auto owed = Saved<CompensationsComponent>();
        const auto rewards = owed ? owed->Claim(Model().Uid) : std::vector<CurrencyPair>();
        CurrencyHelper::Grant(rewards)->Fly(ScreenPoint(*collect_->Owner()->box));
        AnalyticsService::Current()->SendPurchase("screen_compensation", "replace_piece", {}, rewards);
        Close();
    }

private:
    Handle<Label> message_, rewards_;
    Handle<Button> collect_;
    bool collected_ = false;
};
const InTemplates<CompensationWindow, Popup> registered("CompensationWindow");
}  // namespace
