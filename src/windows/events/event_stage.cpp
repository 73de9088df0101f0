#include "windows/events/event_stage.h"
#include "core/audio_service.h"
#include "engine/system/random.h"

static const InTemplates<EventStage> registered("EventStage");

void EventStage::Describe(Fields<EventStage>& f) {
    f.Bind("normal", &EventStage::normal_).Bind("premium", &EventStage::premium_).Bind("check", &EventStage::reached_);
    f.Bind("normal/#reward", &EventStage::motion_).Bind("normal/#reward/normalShine", &EventStage::shine_);
    f.Bind("normal/#reward/normalAnchor", &EventStage::gift_).Bind("normal/#reward/normalLabel", &EventStage::amount_);
    f.Bind("normal/normalCheck", &EventStage::taken_).Bind("normal/normalBtn", &EventStage::take_);
    f.Bind("normal/unlockNormalParticle", &EventStage::sparks_);
    f.Bind("premium/#reward/premiumAnchor", &EventStage::locked_);
    f.Bind("premium/#reward/premiumLabel", &EventStage::locked_amount_);
}
const EventGameStepDef& EventStage::Def() const {
    return Item().Event->Steps.at(static_cast<std::size_t>(Item().Index));
}

void EventStage::OnCreated() {
    take_->OnClick.Connect(this, [this] { Item().OnTake(); });
}
void EventStage::OnFill() {
    constexpr float kLocked = 0.5F;
    const auto show = [](SceneObject& half, Icon& icon, Label& amount, const std::vector<CurrencyPair>& rewards) {
        half.SetActive(!rewards.empty());
        if (rewards.empty()) return;
        icon.Show(rewards.front().Currency);
        amount.SetText("x" + std::to_string(rewards.front().Amount));
    };
    show(*normal_, *gift_, *amount_, Def().NormalRewards());
    show(*premium_, *locked_, *locked_amount_, Def().PremiumRewards());
    locked_->Owner()->box->SetAlpha(kLocked);
    reached_->SetActive(false);
    sparks_->SetActive(false);
    ShowGift();
}
void EventStage::OnReturned() {
    gift_->Show("");
    locked_->Show("");
}

void EventStage::Reach(bool animated) {
    if (IsReached()) return;
    reached_->SetActive(true);
    ShowGift();
    if (!animated) return;
    sparks_->SetActive(!Def().IsNormalIgnored());
    PlaySound(SoundId::EventStep);
}
void EventStage::ShowGift() {
    constexpr float kTaken = 0.5F;
    const bool taken = Def().IsNormalClaimed, waits = IsReached() && !Def().IsNormalIgnoredOrClaimed();
    gift_->Owner()->box->SetAlpha(taken ? kTaken : 1);
    taken_->SetActive(taken);
    shine_->SetActive(waits);
    take_->Owner()->SetActive(waits);
    motion_->Play(waits ? "eventGameRewardIdle" : "Hide", waits ? Random::Shared().Part() : 0);
}
