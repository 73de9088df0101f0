// Windows that celebrate the rewards of events. InstantReward shows the reward of a stage, which flies to its currency
// panel after a tap. AirShipReward shows pieces that wait in an air ship.
//
// The player owns the rewards before these windows open, so nothing is lost or given twice, however a window is closed.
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
        back_ = this->Owner()->Find("backLayer")->box;
        body_ = this->Owner()->Find("body")->template Get<Animator>();
        back_->Owner()->template Get<Button>()->OnClick.Connect(this, [this] { this->OnBack(); });
    }
    void OnBack() override {  // Also called when the player taps.
        body_->SetTrigger("Tap");
        this->Close();
    }

protected:
    void AnimateShow() override {
        this->Owner()->Find("tap")->template Get<TapToContinue>()->Show(1.5);
        Fade(0, 1, 0.5);
    }
    void AnimateClose() override {
        this->Owner()->Find("tap")->template Get<TapToContinue>()->Hide();
        Fade(1, 0, this->close_seconds);
    }
    void Text(const char* part, const std::string& text) {
        this->Owner()->Find(part)->template Get<Label>()->SetText(text);
    }

private:
    void Fade(float from, float to, double seconds) {
        auto* all = this->Owner()->box;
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
        Owner()->Find("body/reward/rewardIcon")->Get<Image>()->SetSprite(CurrencyText::Icon(Model().Reward.Currency));
        Text("body/reward/rewardAmount", std::to_string(Model().Reward.Amount));
    }
    void OnClose() override {  // The reward flies however the window is closed.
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
        Tween::Kill(this);  // Otherwise, the remaining pieces would be heard as they land in the hidden balloon.
        ship_->Empty();
        Model() = {};
    }

private:
    static constexpr double kApart = 0.15;  // Seconds between two pictures.
    Vec3 PlaceOf(const AirShipReward::Picture& reward) const {
        const auto* canvas = Owner()->GetAbove<FitScreen>();
        if (!reward.Screen || !canvas || !canvas->camera) return Owner()->box->InWorld({0.5F, 0});
        const Vec2 at = canvas->camera->ToWorld(*reward.Screen);
        return {at.x, at.y, Owner()->WorldPosition().z};
    }
    Handle<MarketBucket> ship_;
};
const InTemplates<AirShipRewardWindow, Window> air_ship("AirShipRewardWindow");
}  // namespace
