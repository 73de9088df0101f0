#include "views/board_timer_view.h"
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/building_of.h"
#include "board/piece.h"
#include "core/audio_service.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "economy/timer_price.h"
#include "economy/workers.h"
#include "engine/base/holds.h"
#include "engine/scene/animator.h"
#include "engine/scene/moves.h"
#include "pieces/touch_reaction.h"
#include "ui/button_look.h"

static const InTemplates<BoardTimerView, UIBoardView> registered("BoardTimerView");

void BoardTimerView::Describe(Fields<BoardTimerView>& f) {
    f.Bind("canvas/#panel/timerTransform", &BoardTimerView::pulse_)
        .Bind("canvas/#panel/timerTransform/hourglass", &BoardTimerView::hourglass_);
    f.Bind("canvas/#panel/timerTransform/label", &BoardTimerView::label_)
        .Bind("canvas/#panel/timerTransform/progressBar", &BoardTimerView::bar_)
        .Bind("canvas/#panel/button", &BoardTimerView::button_);
    f.Bind("canvas/#panel/bubble", &BoardTimerView::offer_);
    f.Handler("OnClick", &BoardTimerView::OnClick).Handler("OnClickOffer", &BoardTimerView::OnClickOffer);
}

void BoardTimerView::Init(Piece& piece) {
    UIBoardView::Init(piece);
    defaultPriority = 10;
    SetPriority(defaultPriority);
    SetTimer(piece.GetComponent<TimerComponent>());
    if (const auto workers = piece.Board()->GetComponent<WorkersComponent>())
        busy_ = workers->OnAllBusy.Connect(this, [this](BoardPosition, const auto& jobs) { OnAllBusy(jobs); });
    closing_ = piece.Board()->Events().On<ClosePieceUI>().Connect(this, [this](const ClosePieceUI& event) {
        SetState(State::Normal, Context && event.Keep == Context->CachedPosition() ? 0 : 0.2);
    });
}

void BoardTimerView::OnAllBusy(const std::vector<Handle<TimerComponent>>& jobs) {
    if (!jobs.empty() && timer_ == jobs.front()) SetState(State::Select, 0.2);
    else if (Holds(jobs, timer_)) SetState(State::Hide, 0.2);
}

void BoardTimerView::SetTimer(Handle<TimerComponent> timer, std::string location) {
    if (!timer) return;
    timer_ = timer;
    location_ = std::move(location);
    changes_ = timer->OnTimeChanged.Connect(this, &BoardTimerView::UpdateView);
    attention_ = timer->OnAttention.Connect(this, &BoardTimerView::Attention);
    state_ = State::Hide;  // Differs from Normal, because SetState() does nothing if the state stays the same.
    SetState(State::Normal, 0);
}

void BoardTimerView::SetState(State state, double duration) {
    const bool marks = state == State::Hide || state == State::Select;
    if (state == state_ || (marks && state_ == State::Free)) return;
    state_ = state;
    Tween::Kill(pulse_);
    const float alpha = state == State::Hide ? 0.7F : 1;
    if (duration > 0) Tween(this).Tagged(pulse_).Append(FadeTo(&*pulse_, alpha, duration));
    else pulse_->SetAlpha(alpha);
    button_->Owner()->SetActive(state == State::Select || state == State::Free);
    hourglass_->Owner()->SetActive(state != State::Hide);
    UpdateView();
}

void BoardTimerView::UpdateView() {
    if (!timer_) return;
    const float done = timer_->Delay > 0 ? std::clamp(timer_->GetProgress(), 0.0F, 1.0F) : 1;
    bar_->Owner()->Find("fill")->Get<Image>()->SetFillAmount(done);
    label_->SetText(DateTimeExtension::GetTimeLeftText(timer_->CompleteTime, timer_->UseUTC));
    ShowOffer();
    const bool free = timer_->IsStarted && TimerPrice::IsFree(*timer_);
    if (free) SetState(State::Free, 0.2);
    else if (state_ == State::Free) SetState(State::Normal, 0.2);
    if (state_ != State::Select && state_ != State::Free) return;
    SetColor(*button_, free ? ButtonColor::Green : ButtonColor::Blue);
    SetText(*button_,
            free ? LocalizationService::Get("common.button.free") : CurrencyText::Of(TimerPrice::Get(*timer_)));
}

void BoardTimerView::OnClick() {
    if (!timer_ || !timer_->IsExecuteable() || !Context) return;
    if (offers_ && !TimerPrice::IsForCoins(*timer_)) return OnClickOffer();
    if (const auto audio = JxAudioService::Current()) audio->Stop(SoundId::WorkerChop);
    TimerPrice::FastComplete(*timer_, location_, PieceType::ReportedAs(Context->PieceType()));
}

// Shows or hides the small icon beside the time: a hammer if an event lets the player pay with coins, or the icon of
// video ads if an ad can shorten the work.
void BoardTimerView::ShowOffer() {
    const bool coins = timer_->IsStarted && TimerPrice::IsForCoins(*timer_);
    const bool offers = coins || (location_ == "skip_build" && TimerPrice::CanShortenWithAd(*timer_));
    auto* bubble = offer_->Owner();
    // Chooses the picture of the icon. Without an offer, the icon is disappearing, and keeps the old picture.
    if (offers) {
        bubble->Find("face/iconHammer")->SetActive(coins);
        bubble->Find("face/iconAD")->SetActive(!coins);
    }
    if (std::exchange(offers_, offers) != offers) offer_->SetTrigger(offers ? "Show" : "Hide");
    bubble->box->catches = offers;  // Touches pass through the hidden icon.
}
// Same as a tap on the piece: opens a window with the price and all other options.
void BoardTimerView::OnClickOffer() {
    const auto tap = offers_ && Context ? Context->GetComponent<TouchReactionComponent>() : nullptr;
    if (tap) tap->Touch(Context->CachedPosition());
}

void BoardTimerView::Attention() {
    auto* pulse = pulse_->Owner();
    const auto ink = [this](std::optional<Color> color) { return [this, color] { label_->SetInk(color); }; };
    Tween::Kill(pulse);
    Tween(this)
        .Tagged(pulse)
        .Call(ink(Color{0, 0.83F, 0.42F, 1}))
        .Append(ScaleTo(pulse, 1.3, 0.25))
        .Call(ink({}))
        .Append(ScaleTo(pulse, 1, 0.25))
        .Loop(3)
        .OnEnd(ink({}));
}

void BoardTimerView::Pause(bool isPaused) {
    if (timer_ && timer_->IsStarted) timer_->IsPaused = isPaused;
}
void BoardTimerView::OnDrag(bool isEnd) {
    UIBoardView::OnDrag(isEnd);
    Pause(!isEnd);
}
void BoardTimerView::OnSwap(bool isEnd) {
    UIBoardView::OnSwap(isEnd);
    // Don't pause a timer that has already ended: timers must complete in the order in which they ended.
    if (isEnd || !timer_ || !timer_->IsComplete()) Pause(!isEnd);
}

void BoardTimerView::ResetViewOnDestroy() {
    Tween::Kill(pulse_->Owner());
    pulse_->Owner()->SetScale({1, 1, 1});
    timer_ = nullptr;
    offers_ = false;
    changes_ = {}, attention_ = {}, closing_ = {}, busy_ = {};
    UIBoardView::ResetViewOnDestroy();
}
