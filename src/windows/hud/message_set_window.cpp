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
    constexpr char32_t kWide = 0x2E80;  // from here on a character says as much as two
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
            if (!UIWindowType::IsIgnore(window)) ForgetError();  // they were about the island
        });
    }

    // One at a time: a newcomer sends the one before away. What a finger has asked for rises beside it.
    void ShowError(std::string text) override {
        constexpr double kFade = 0.2, kLeaves = 0.68;  // seconds; so long before the end it fades
        ForgetError();
        // Pictures stand on a plate, or they would look like pieces of the island.
        const bool pictures = text.find("<sprite") != std::string::npos;
        const double seconds = SecondsToRead(text, pictures);
        auto* line = Take(pictures ? kHintLine : kErrorLine, *start_->Parent(), std::move(text));
        if (!line) return;
        line->SetScale({1, 1, 1});
        const Vec3 from = StartOf(*line);
        line->SetPosition(from);
        line->box->SetAlpha(0);
        error_ = line;
        if (const auto board = FirstBoard())  // it may lie over what the next piece that she taps asks
            next_ = board->Events().On<ClosePieceUI>().Connect(this, [this, answers = touches_] {
                if (touches_ != answers) ForgetError();  // the tap that called it closes what others ask, too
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

    // Each stays long enough to be read, also when it is taken away before.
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

    void Update() override {  // hints speak of the island: windows in front hide them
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
        line.box->SettleNow();
        auto* words = line.Get<Label>();  // else they stand on a plate, which is as wide as it has to be
        return words ? words->Placed().Bounds().Size().x : line.box->Size().x;
    }
    // Beside the finger, but whole, and clear of the panels at both sides of the screen.
    Vec3 StartOf(SceneObject& line) const {
        constexpr double kJustNow = 1;  // seconds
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
    Connection next_;
    double shown_at_ = 0, touched_at_ = -1;
    Vec2 touched_;
    int touches_ = 0;
    bool passing_ = false;  // the hint
};
const InTemplates<MessageSetWindow, Window> registered("MessageSetWindow");
}  // namespace
