#include "windows/events/token_panel.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/energy.h"
#include "engine/scene/moves.h"
#include "events/event_stages.h"
#include "events/event_windows.h"
#include "ui/burst.h"
#include "ui/safe_queue.h"
#include "windows/events/event_look.h"

static const InTemplates<TokenPanel, EventButton> registered("TokenPanel");

namespace {
struct Dot {
    bool IsLit = false;
};
class StageDot : public ListItem<Dot> {
public:
    static void Describe(Fields<StageDot>&) {}
    void OnFill() override { Owner()->Get<Toggle>()->SetOn(Item().IsLit); }
};
const InTemplates<StageDot> dot("StageDot");

// True if it is time to visit the event's island: the player isn't there, and the energy there is nearly full.
bool IsIslandRested(const EventGame& event) {
    constexpr float kNearly = 0.7F;
    const bool runs =
        event.State() == EventGameState::InProgress || event.State() == EventGameState::TargetAccomplished;
    if (!runs || !event.Settings.IsIsland() || event.Settings.IsHere()) return false;
    return static_cast<float>(EnergyComponent::BalanceByNow(Currency::EventEnergy)) >=
           kNearly * static_cast<float>(CurrencyHelper::Balance(Currency::EventEnergyLimit));
}
}  // namespace

void TokenPanel::Describe(Fields<TokenPanel>& f) {
    f.Bind("face/progressGO/progress", &TokenPanel::bar_);
    f.Bind("face/progressGO/content", &TokenPanel::stages_).BindIfAny("face/amountLabel", &TokenPanel::amount_);
    f.Bind("face/icon", &TokenPanel::token_)
        .Bind("face/energy", &TokenPanel::energy_)
        .Bind("face/exclamationMark", &TokenPanel::gifts_);
    f.Bind("getTokenParticleAnchor", &TokenPanel::tokens_at_);
    f.Bind("stageCompleteParticleAnchor", &TokenPanel::stage_at_);
}

void TokenPanel::Show(EventGame& event) {
    EventButton::Show(event);
    if (const auto purse = PurseService::Current()) {
        purse_ = purse->OnShownChanged.Connect(this, &TokenPanel::OnPurse);
        tokens_ = purse->Shown(event.Settings.TokenName);
    }
    step_ = event.Step();
    for (auto* part : {bar_->Owner(), stages_->Owner(), token_.Get()})
        part->SetActive(event.State() > EventGameState::Preview);
    Tween::Kill(this);
    Owner()->SetScale({1, 1, 1});
    ShowStages();
    Write(tokens_);
}
void TokenPanel::OnDisabled() {
    EventButton::OnDisabled();
    purse_.Stop();
}
void TokenPanel::ShowStages() {
    std::vector<Dot> dots(Event()->Steps.size());
    std::fill_n(dots.begin(), std::min(dots.size(), static_cast<std::size_t>(Event()->Step())), Dot{true});
    stages_->Fill<StageDot>(dots);
}

void TokenPanel::OnPurse(std::string_view currency) {
    const auto event = Event();
    if (!event || (currency != event->Settings.TokenName && currency != event->Settings.StepName)) return;
    if (std::exchange(step_, event->Step()) != step_) {
        ShowStages();
        ShowTime();
        Burst(*stage_at_, "EventStageUIParticle");
    }
    const int from = std::exchange(tokens_, PurseService::Current()->Shown(event->Settings.TokenName));
    if (from == tokens_) return;
    if (tokens_ > from) Burst(*tokens_at_, "GetTokenUIParticle");
    Tween::Kill(this);
    Tween(this)
        .Append(::Count(from, tokens_, 0.5, [this](int tokens) { Write(tokens); }))
        .Insert(0, ScaleTo(Owner(), {1.05F, 1.05F, 1}, 0.3))
        .Insert(0.3, ScaleTo(Owner(), 1, 0.3))
        .Ease(Ease::OutSine);
}
void TokenPanel::Write(int tokens) {
    constexpr float kEmpty = 12, kFull = 220;
    const auto event = Event();
    if (!event) return;
    const int price = std::max(1, event->Price());
    const float part = std::clamp(static_cast<float>(tokens) / static_cast<float>(price), 0.F, 1.F);
    bar_->SetSize({kEmpty + (kFull - kEmpty) * part, bar_->Size().y});
    if (!amount_) return;
    amount_->SetText(event->State() > EventGameState::Preview
                         ? "<mspace=0.588em>" + std::to_string(std::max(0, tokens)) + "/" + std::to_string(price) +
                               "</mspace>"
                         : LocalizationService::Get("window.main.event"));
}

// Updates the time left and the marks: `energy_` appears when the energy on the event's island has refilled.
void TokenPanel::ShowTime() {
    EventButton::ShowTime();
    const auto event = Event();
    const bool gifts = event && EventStages::IsAnyGiftWaiting(*event);
    gifts_->Show(gifts && !in_window_);
    energy_->SetActive(event && !in_window_ && !gifts && IsIslandRested(*event));
}
void TokenPanel::InviteTo(EventGame& event) {
    if (!IsIslandRested(event)) return;
    DefaultSafeQueueBuilder::BuildAndRun("EventShowArrow", SafeQueuePriority::DEFAULT, true,
                                         {&event, [&event] { EventWindows::PointAtPanel(event, 5); }});
}
