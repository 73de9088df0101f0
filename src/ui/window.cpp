#include "ui/window.h"
#include "core/audio_service.h"
#include "ui/hint_arrows.h"
#include "ui/ui_manager.h"

static const InTemplates<Window> window("Window");
static const InTemplates<WindowLayer> layer("WindowLayer");
namespace {
// Marks the object that contains all canvases of a window, so that Window::Of() can find the window.
class Holder : public Behaviour {
public:
    Handle<Window> window;
};
}  // namespace
Window* Window::Of(const SceneObject& part) {
    const auto* holder = part.GetAbove<Holder>();
    return holder ? holder->window.Get() : nullptr;
}

static const InTemplates<Popup, Window> popup("Popup");

void Window::Describe(Fields<Window>& f) {
    f.Field("passes_back", &Window::passes_back)
        .Field("hides_others", &Window::hides_others)
        .Field("show_seconds", &Window::show_seconds)
        .Field("close_seconds", &Window::close_seconds)
        .Field("wide", &Window::wide)
        .Field("square", &Window::square)
        .BindIfAny("shade", &Window::shade)
        .BindIfAny("#close", &Window::close);
}

// A template can have a close button and a shade. Clicks on either call OnBack().
void Window::Made(SceneObject& holder) {
    name_ = holder.name;
    holder.Add<Holder>()->window = this;
    if (close) close->OnClick.Connect(this, [this] { OnBack(); });
    if (shade)
        if (auto* behind = shade->Owner()->Get<Button>()) behind->OnClick.Connect(this, [this] { OnBack(); });
}

void Window::SetInteractive(bool on) {
    for (auto& canvas : canvases_) canvas->box->interactive = on;
}
HintArrows& Window::Hints() { return *Owner()->GetOrAdd<HintArrows>(); }

bool Window::Begin() {
    state_ = State::Opening;
    SetInteractive(false);
    seen_ = false;
    Guarded(*this, [this] { OnShow(); });
    // If OnShow() had nothing to show, it has closed the window.
    if (state_ != State::Opening) {
        CloseNow();
        return false;
    }
    seen_ = true;
    AnimateShow();
    StopRoutine(std::exchange(waiting_, nullptr));
    if (show_seconds > 0) waiting_ = StartRoutine(WaitOpening());
    else Opened();
    return true;
}
Routine Window::WaitOpening() {
    co_await RealSeconds(show_seconds);
    Opened();
}
void Window::Opened() {
    state_ = State::Open;
    EndAnimation();
    SetInteractive(true);
    Guarded(*this, [this] { OnOpened(); });
}

void Window::Close(Later<> on_closed) {
    if (state_ == State::Hidden) return on_closed();
    if (on_closed) on_closed_.push_back(std::move(on_closed));
    if (state_ == State::Opening) {
        StopRoutine(std::exchange(waiting_, nullptr));
        state_ = State::Open;
        Guarded(*this, [this] { OnOpened(); });
    }
    if (state_ != State::Open) return;
    state_ = State::Closing;
    SetInteractive(false);
    Guarded(*this, [this] { OnClose(); });
    if (seen_) AnimateClose();
    UIService::Current()->ShadeWindows();
    UIService::Current()->HideWindows();
    if (close_seconds > 0) waiting_ = StartRoutine(WaitClosing());
    else Gone();
}
Routine Window::WaitClosing() {
    co_await RealSeconds(close_seconds);
    Gone();
}
void Window::CloseNow() {
    Close();
    StopRoutine(std::exchange(waiting_, nullptr));
    if (state_ == State::Closing) Gone();
}
void Window::Gone() {
    state_ = State::Hidden;
    EndAnimation();
    UIService::Current()->TakeAway(*this);
    Guarded(*this, [this] { OnClosed(); });
    OnAfterClosed();
    UIService::Current()->OnCloseWindowEvent(name_);
    for (auto& call : std::exchange(on_closed_, {})) call();
    UIService::Current()->ShowWaiting();
}

void Popup::Describe(Fields<Popup>& f) {
    f.Field("silent", &Popup::silent).Bind("panel", &Popup::panel_).BindIfAny("#title", &Popup::title_);
}
void Popup::SetTitle(std::string text) {
    if (title_) title_->SetText(std::move(text));
}
Vec2 Popup::Below() const { return *place_ - Vec2{0, Owner()->box->Size().y}; }
void Popup::AnimateShow() {
    place_ = place_.value_or(panel_->At());
    if (!silent) PlaySound(SoundId::PopupOpen);
    panel_->SetAt(Below());
    Tween::Kill(panel_);
    Tween(this).RealTime().Tagged(panel_).Append(
        To(panel_, &Box::At, &Box::SetAt, *place_, show_seconds).Ease(Ease::OutBack));
}
void Popup::AnimateClose() {
    if (!silent) PlaySound(SoundId::PopupClose);
    Tween::Kill(panel_);
    Tween(this).RealTime().Tagged(panel_).Append(
        To(panel_, &Box::At, &Box::SetAt, Below(), close_seconds).Ease(Ease::InBack));
}
void Popup::EndAnimation() {
    Tween::Kill(panel_);
    if (place_) panel_->SetAt(*place_);
}
