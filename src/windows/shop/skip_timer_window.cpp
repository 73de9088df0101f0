// Window that ends a timer early (world/skip_timer.h). The player can pay, watch a video ad that shortens the timer, or
// cancel the work. The choice takes effect when the window has closed, unless the timer has ended by then.
#include <cmath>
#include "core/analytics.h"
#include "core/content.h"
#include "core/currency.h"
#include "core/localization.h"
#include "core/unsaved.h"
#include "economy/ads.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_text.h"
#include "economy/timer_price.h"
#include "publisher/player_facts.h"
#include "ui/button_look.h"
#include "ui/window.h"
#include "world/skip_timer.h"

namespace {
class SkipTimerWindow : public Showing<SkipTimerOffer, Popup> {
public:
    static void Describe(Fields<SkipTimerWindow>& f) {
        f.Bind("panel", &SkipTimerWindow::panel_)
            .Bind("panel/image", &SkipTimerWindow::piece_)
            .Bind("panel/message", &SkipTimerWindow::message_)
            .Bind("panel/timer/plate/label", &SkipTimerWindow::time_)
            .Bind("panel/buttonsPanel/btnCancel", &SkipTimerWindow::stop_)
            .Bind("panel/buttonsPanel/btnAccept", &SkipTimerWindow::ad_button_)
            .Bind("panel/buttonsPanel/btnBuy", &SkipTimerWindow::buy_)
            .Bind("panel/hint/label", &SkipTimerWindow::hint_)
            .Handler("OnClickCancel", &SkipTimerWindow::OnClickCancel)
            .Handler("OnClickAd", &SkipTimerWindow::OnClickAd)
            .Handler("OnClickBuy", &SkipTimerWindow::OnClickBuy);
    }
    void OnShow() override {
        choice_ = Choice::None;
        ad_tried_ = false;
        SetTitle(LocalizationService::Get("window.timerComplete.title"));
        message_->SetText(Model().Text);
        piece_->SetSprite(IconService::Current()->GetSpriteNameById(Model().Shown));
        hint_->Owner()->Parent()->SetActive(Model().IsShowAd);
        ad_button_->Owner()->SetActive(Model().IsShowAd);
        stop_->Owner()->SetActive(static_cast<bool>(Model().OnCancel));
        SetText(*stop_, LocalizationService::Get("common.button.stop") + " <sprite name=Worker>");
        constexpr float kTwoButtons = 860, kThreeButtons = 1080;
        panel_->SetSize({Model().IsShowAd && Model().OnCancel ? kThreeButtons : kTwoButtons, panel_->Size().y});
        timer_ = Model().Timer;
        if (!timer_) return;
        ticks_ = timer_->OnTimeChanged.Connect(this, [this] {
            ShowTime();
            // Check this here, too: a building site may destroy its timer before this window receives OnComplete.
            if (timer_->IsComplete()) Close();
        });
        ends_ = timer_->OnComplete.Connect(this, [this] { Close(); });
        ShowTime();
    }
    void OnClickCancel() {
        if (!IsFree()) Choose(Choice::Stop);
    }
    void OnClickBuy() { Choose(Choice::Buy); }
    void OnClickAd() {
        if (IsFree() || ad_tried_) return;
        // The reward of the ad may come late: by then, this window may be closed, or open for another timer.
        const auto seen = [window = Handle(this), timer = timer_, reason = Model().Reason] {
            const Later<> shorten = Always{[timer, reason] { Shorten(timer, reason); }};
            window && window->timer_ == timer ? window->Close(shorten) : shorten();
        };
        AdsService::Current()->Play(AdPlace::SpeedUp, Always{seen}, {this, [this] { DisableAd(); }});
    }
    void OnClosed() override {
        ticks_.Stop();
        ends_.Stop();
        timer_ = nullptr;
        const SkipTimerOffer offer = std::exchange(Model(), {});
        const Choice choice = std::exchange(choice_, Choice::None);
        if (!offer.Timer || !offer.Timer->IsStarted) return;
        if (choice == Choice::Buy && TimerPrice::IsFree(*offer.Timer)) CountSpeedUp(offer.Reason);
        if (choice == Choice::Buy) TimerPrice::FastComplete(*offer.Timer, offer.Location, offer.Reason);
        if (choice == Choice::Stop) offer.OnCancel();
    }

private:
    enum class Choice { None, Buy, Stop };
    void Choose(Choice choice) {
        choice_ = choice;
        Close();
    }
    static void Shorten(const Handle<TimerComponent>& timer, const std::string& reason) {
        if (!timer || !timer->IsStarted) return;
        CountSpeedUp(reason);
        AnalyticsService::Current()->SendAdSeen(AdPlace::SpeedUp);
        timer->Subtract(SecondsSavedByAd());
        MarkUnsaved();
    }
    // Counts how often building sites are sped up, for analytics. Call only for free skips and video ads:
    // SendPurchase() counts the paid ones.
    static void CountSpeedUp(const std::string& site) {
        if (const auto sites = FakesCounter::Current()) sites->OnSpeedUpUsed(site);
    }
    void DisableAd() {
        ad_tried_ = true;
        ShowTime();
    }
    bool IsFree() const { return timer_ && TimerPrice::IsFree(*timer_); }
    static int SecondsSavedByAd() {
        const auto constants = GameData<ConstantsDataManager>();
        return constants ? constants->AdBuildingSkipTime : 0;
    }
    void ShowTime() {
        if (!timer_) return;
        const bool free = IsFree(), coins = TimerPrice::IsForCoins(*timer_);
        time_->SetText(DateTimeExtension::GetTimeLeftText(timer_->CompleteTime, timer_->UseUTC));
        SetText(*buy_, free ? LocalizationService::Get("common.button.free")
                            : CurrencyText::Of(TimerPrice::Get(*timer_)) + (coins ? "*" : ""));
        ShowHint(coins);
        SetColor(*buy_, free ? ButtonColor::Green : ButtonColor::Blue);
        const int saves = std::min(SecondsSavedByAd(), 60 * static_cast<int>(std::ceil(timer_->SecondsLeft() / 60)));
        const auto minutes = DateTimeExtension::GetDelayText(saves, {.colon = false, .seconds = false});
        SetText(*ad_button_, "<sprite name=" + CurrencyText::Icon(Currency::AD) + "> -" + minutes);
        Enable(*ad_button_, !free && !ad_tried_, ButtonColor::Green);
        Enable(*stop_, !free, ButtonColor::Red);
    }
    static void Enable(Button& button, bool on, ButtonColor color) {
        constexpr int kCaption = 21, kGreyCaption = 22;
        SetColor(button, on ? color : ButtonColor::Grey);
        button.Owner()->Find("face/label")->Get<Label>()->SetStyle(on ? kCaption : kGreyCaption);
    }

    // Explains that an event lets the player pay with coins, or that a video ad can shorten the timer.
    void ShowHint(bool coins) {
        const std::string key = "window.timerComplete.message.";
        hint_->Owner()->Parent()->SetActive(coins || Model().IsShowAd);
        hint_->SetText(coins              ? Format(LocalizationService::Get(key + "useSoftEvent"),
                                                   "<sprite name=" + CurrencyText::Icon(Currency::Coins) + ">")
                       : Model().IsShowAd ? LocalizationService::Get(key + "ad")
                                          : "");
    }

    Handle<Label> message_, time_, hint_;
    Handle<Box> panel_;
    Handle<Image> piece_;
    Handle<Button> stop_, ad_button_, buy_;
    Handle<TimerComponent> timer_;
    Connection ticks_, ends_;
    Choice choice_ = Choice::None;
    bool ad_tried_ = false;  // An ad is offered only once until the window is reopened.
};
const InTemplates<SkipTimerWindow, Popup> registered("SkipTimerWindow");
}  // namespace
