// What the events pay, celebrated: a reward of a stage, which flies to the purse at a tap, and pieces that come by air
// ship. All of it is the player's before it is shown, so no way of leaving these windows loses or doubles anything.
#include "core/audio_service.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "engine/app/application.h"
#include "engine/draw/camera.h"
#include "engine/scene/animator.h"
#include "engine/scene/moves.h"
#include "engine/ui/fit_screen.h"
#include "events/event_windows.h"
#include "ui/tap_to_continue.h"
#include "ui/ui_manager.h"
#include "windows/shop/market_bucket.h"

namespace {
template <class Model>
class RewardWindow : public Showing<Model, Window> {
public:
    void OnCreated() override {
        back_ = this->Where()->Find("backLayer")->box;
        body_ = this->Where()->Find("body")->template Get<Animator>();
        back_->Where()->template Get<Button>()->OnClick.Connect(this, [this] { this->OnBack(); });
    }
    void OnBack() override {  // a tap, too
        body_->SetTrigger("Tap");
        this->Close();
    }

protected:
    void AnimateShow() override {
        this->Where()->Find("tap")->template Get<TapToContinue>()->Show(1.5);
        Fade(0, 1, 0.5);
    }
    void AnimateClose() override {
        this->Where()->Find("tap")->template Get<TapToContinue>()->Hide();
        Fade(1, 0, this->close_seconds);
    }
    void Text(const char* part, const std::string& text) {
        this->Where()->Find(part)->template Get<Label>()->SetText(text);
    }

private:
    void Fade(float from, float to, double seconds) {
        auto* all = this->Where()->box;
        all->SetAlpha(from);
        Tween::Kill(all);
        Tween(this).RealTime().Tagged(all).Append(FadeTo(all, to, seconds));
    }
    Handle<Box> back_;
    Handle<Animator> body_;
};

class InstantRewardWindow : public RewardWindow<InstantReward> {
public:
    static void Describe(Fields<InstantRewardWindow>&) {}
    void OnShow() override {
        PlaySound(SoundId::PopupNewLevel);
        Text("body/ribbon/megaHeader", Model().Title);
        Text("body/headerLabel", Model().Header);
        Where()->Find("body/reward/rewardIcon")->Get<Image>()->SetSprite(CurrencyText::Icon(Model().Reward.Currency));
        Text("body/reward/rewardAmount", std::to_string(Model().Reward.Amount));
    }
    void OnClose() override {  // however it is left
        if (const auto flight = std::exchange(Model().Flight, nullptr)) flight->Fly(Application::Size() * 0.5F);
    }
};
const InTemplates<InstantRewardWindow, Window> instant("InstantRewardWindow");

class AirShipRewardWindow : public RewardWindow<AirShipReward> {
public:
    static void Describe(Fields<AirShipRewardWindow>& f) { f.Bind("bucket", &AirShipRewardWindow::ship_); }
    void OnShow() override {
        Text("body/ribbon/megaHeader", LocalizationService::Get("window.airship.reward.title"));
        ship_->Empty();
        double at = 0;
        for (const auto& reward : Model().Rewards) {
            Tween(this).RealTime().Wait(at).Call([this, reward] { ship_->Add(reward.Id, PlaceOf(reward)); });
            at += kApart;
        }
    }
    void OnClosed() override {
        ship_->Empty();
        Model() = {};
    }

private:
    static constexpr double kApart = 0.15;  // seconds
    Vec3 PlaceOf(const AirShipReward::Picture& reward) const {
        const auto* canvas = Where()->GetAbove<FitScreen>();
        if (!reward.Screen || !canvas || !canvas->camera) return Where()->box->InWorld({0.5F, 0});
        const Vec2 at = canvas->camera->ToWorld(*reward.Screen);
        return {at.x, at.y, Where()->WorldPosition().z};
    }
    Handle<MarketBucket> ship_;
};
const InTemplates<AirShipRewardWindow, Window> air_ship("AirShipRewardWindow");
}  // namespace
