// Shows the lines of HintLine (ui/hint_line.h): errors, which rise and fade out, and hints, which stay.
#include <algorithm>
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/camera_manipulator.h"
#include "board/first_board.h"
#include "engine/base/clock.h"
#include "engine/base/utf8.h"
#include "engine/scene/moves.h"
#include "engine/ui/fit_screen.h"
#include "engine/ui/touch.h"
#include "ui/hint_line.h"
#include "ui/ui_manager.h"

namespace {
constexpr auto kErrorLine = "ErrorPatternMessage", kHintLine = "EffectiveMergeHintMessage";

double SecondsToRead(const std::string& text, bool pictures) {
    constexpr double kLook = 0.8, kLetter = 0.06, kLeast = 2, kLeastWithPictures = 3.5, kMost = 5;
    constexpr char32_t kWide = 0x2E80;  // Chinese, Japanese and Korean characters begin here; each counts as two.
    double letters = 0;
    bool tag = false;
    for (const char32_t c : Characters(text)) {
        tag = c == '<' || (tag && c != '>');
        if (!tag && c != '>') letters += c < kWide ? 1 : 2;
    }
    return std::clamp(kLook + kLetter * letters, pictures ? kLeastWithPictures : kLeast, kMost);
}

class MessageSetWindow : public Window, public IHintLine {
public:
    static void Describe(Fields<MessageSetWindow>& f) {
        f.Bind("errors/start", &MessageSetWindow::start_)
            .Bind("errors/end", &MessageSetWindow::end_)
            .Bind("hint", &MessageSetWindow::hints_);
    }

    void OnCreated() override {
        for (auto* touch : {&Touch::OnDown, &Touch::OnUp})
            touch->Connect(this, [this](const Finger& finger) {
                touched_ = finger.at;
                touched_at_ = Clock::RealNow();
            });
        Touch::OnDown.Connect(this, [this] { ++touches_; });
        UIService::Current()->OnShowWindowEvent.Connect(this, [this](const std::string& window) {
            // When a window opens, remove the error: it is about the island, not about the window.
            if (!UIWindowType::IsIgnore(window)) ForgetError();
        });
    }

    // Replaces the previous error. If the player has just touched the screen, the line starts above the finger.
    void ShowError(std::string text) override {
        constexpr double kFade = 0.2, kLeaves = 0.68;  // In seconds. The line fades out `kLeaves` before its end.
        ForgetError();
        // Texts with pictures get a background. Otherwise the pictures would look like pieces on the board.
        const bool pictures = text.find("<sprite") != std::string::npos;
        const double seconds = SecondsToRead(text, pictures);
        auto* line = Take(pictures ? kHintLine : kErrorLine, *start_->Parent(), std::move(text));
        if (!line) return;
        line->SetScale({1, 1, 1});
        const Vec3 from = StartOf(*line);
        line->SetPosition(from);
        line->box->SetAlpha(0);
        error_ = line;
        // The line disappears with the next tap on a piece, as it could cover a bubble that the tap opens.
        if (const auto board = FirstBoard())
            next_tap_ = board->Events().On<ClosePieceUI>().Connect(this, [this, touches_at_error = touches_] {
                if (touches_ != touches_at_error) ForgetError();  // Ignore the tap that caused the error.
            });
        Tween(this)
            .Tagged(line)
            .Insert(0, FadeTo(line->box, 1, kFade))
            .Insert(0, MoveTo(line, from + end_->Position() - start_->Position(), seconds))
            .Insert(seconds - kLeaves, FadeTo(line->box, 0, kFade))
            .CallAt(seconds, [this, line = Handle(line)] {
                error_ = nullptr;
                if (line) GiveBack(*line);
            });
    }

    // Shows a hint. It stays for at least 1.5 seconds, even if HideHint() is called earlier.
    void ShowHint(std::string text, bool passing) override {
        if (hint_ && passing) return;
        HideHint(passing_);
        auto* line = Take(kHintLine, *hints_, std::move(text));
        if (!line) return;
        hint_ = line;
        passing_ = passing;
        line->box->SetAlpha(0);
        line->SetScale({0.7F, 0.7F, 1});
        Tween(this)
            .Tagged(line)
            .Insert(0, FadeTo(line->box, 1, 0.2))
            .Insert(0, ScaleTo(line, 1, 0.3).Ease(Ease::OutBack));
        shown_at_ = Clock::Now();
    }
    void HideHint(bool passing) override {
        constexpr double kLeast = 1.5, kFade = 0.2;
        if (!hint_ || passing != passing_) return;
        const auto line = std::exchange(hint_, nullptr);
        leaving_.push_back(line);
        Tween(this)
            .Tagged(line)
            .Wait(std::max(0.0, kLeast - (Clock::Now() - shown_at_)))
            .Append(FadeTo(line->box, 0, kFade))
            .Call([this, line] {
                std::erase(leaving_, line);
                if (line) GiveBack(*line);
            });
    }

    // Hides the hints while a window is open, as they are about the island.
    void Update() override {
        constexpr float kFade = 0.2F;
        const float wanted = UIService::Current()->IsAnyOpen() ? 0 : 1, now = hints_->box->Alpha();
        const float step = static_cast<float>(Clock::RealDelta()) / kFade;
        if (now != wanted) hints_->box->SetAlpha(std::clamp(wanted, now - step, now + step));
    }

    void OnClose() override {
        if (hint_) leaving_.push_back(std::exchange(hint_, nullptr));
        ForgetError();
        for (const auto& line : std::exchange(leaving_, {})) Forget(line);
    }

private:
    void ForgetError() { Forget(std::exchange(error_, nullptr)); }
    static void Forget(const Handle<SceneObject>& line) {
        if (!line) return;
        Tween::Kill(line);
        GiveBack(*line);
    }
    static float WidthOf(SceneObject& line) {
        line.box->LayOutNow();
        // Null if the line has a background. The background is as wide as its text.
        auto* words = line.Get<Label>();
        return words ? words->Placed().Bounds().Size().x : line.box->Size().x;
    }
    // Returns the start position of an error: above the finger if the player has just touched the screen. The whole
    // line is visible there, and doesn't overlap the panels at the left and right.
    Vec3 StartOf(SceneObject& line) const {
        constexpr double kJustNow = 1;  // In seconds.
        constexpr float kAbove = 90, kMargin = 30;
        const auto& screen = *start_->Parent();
        if (Clock::RealNow() - touched_at_ > kJustNow) return start_->Position();
        const Vec2 at = Touch::PointIn(screen, touched_) + Vec2{0, kAbove}, size = screen.box->Size();
        const auto board = BoardPart<BoardDefinitionComponent>();
        const Rect panels = board && board->ViewCamera ? board->ViewCamera->panels : Rect();
        const float beside = WidthOf(line) / 2 + std::max(kMargin, start_->GetAbove<FitScreen>()->Notch());
        const float left = panels.left * size.y + beside - size.x / 2;
        const float right = size.x / 2 - panels.right * size.y - beside;
        const float middle = (left + right) / 2, top = size.y / 2 - 3 * kAbove;
        return {std::clamp(at.x, std::min(left, middle), std::max(right, middle)), std::clamp(at.y, -top, top),
                start_->Position().z};
    }
    static SceneObject* Take(const char* model, SceneObject& below, std::string text) {
        auto* line = UIService::Current()->PoolContainer().Take(model);
        if (!line) return nullptr;
        below.AddChild(Share(line), Keep::Nothing);
        line->GetBelow<Label>()->SetText(std::move(text));
        return line;
    }
    static void GiveBack(SceneObject& line) { UIService::Current()->PoolContainer().Return(line); }

    Handle<SceneObject> start_, end_, hints_, hint_, error_;
    std::vector<Handle<SceneObject>> leaving_;
    Connection next_tap_;
    double shown_at_ = 0, touched_at_ = -1;
    Vec2 touched_;
    int touches_ = 0;
    // True if `hint_` is a passing hint (ui/hint_line.h). HideTutorialHint() must not hide it then.
    bool passing_ = false;
};
const InTemplates<MessageSetWindow, Window> registered("MessageSetWindow");
}  // namespace
