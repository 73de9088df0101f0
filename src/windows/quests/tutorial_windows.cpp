// The windows that show the messages of the tutorial, see tutorial/messages.h.
#include "core/audio_service.h"
#include "core/localization.h"
#include "core/login.h"
#include "engine/scene/moves.h"
#include "engine/ui/graphic.h"
#include "tutorial/messages.h"
#include "ui/ui_manager.h"

namespace {
// Base class of both windows: a text, a button to go on, and a sign-in button for players who have played before. The
// back key does nothing.
template <class M>
class TutorialWindow : public Showing<M, Window> {
public:
    template <class W>
    static void DescribeBoth(Fields<W>& f) {
        f.Bind("btnRestore", &TutorialWindow::restore_)
            .Handler("OnClickAccept", &TutorialWindow::OnClickAccept)
            .Handler("OnClickRestore", &TutorialWindow::OnClickRestore);
    }
    void OnShow() override {
        accepted_ = false;
        restore_->SetActive(this->Model().IsShowRestore && LoginService::IsOffered());
    }
    void OnOpened() override { this->Model().OnShow.Once(); }
    void OnBack() override {}
    void OnClosed() override {
        if (std::exchange(accepted_, false)) this->Model().OnNext.Once();
    }

protected:
    void OnClickAccept() {
        accepted_ = true;
        this->Close();
    }
    void OnClickRestore() {
        if (LoginService::IsOffered()) LoginService::Current()->LogIn("tutorial");
    }

private:
    Handle<SceneObject> restore_;
    bool accepted_ = false;
};

class TutorialMessageWindow : public TutorialWindow<TutorialMessageModel> {
public:
    static void Describe(Fields<TutorialMessageWindow>& f) {
        DescribeBoth(f);
        f.Bind("body/bodyRect", &TutorialMessageWindow::body_)
            .Bind("body/bodyRect/bubble", &TutorialMessageWindow::bubble_)
            .Bind("body/bodyRect/bubble/message", &TutorialMessageWindow::message_)
            .Bind("body/bodyRect/bubble/btnAccept", &TutorialMessageWindow::accept_)
            .Bind("body/bodyRect/speaker", &TutorialMessageWindow::speaker_)
            .Bind("body/bodyRect/speaker/bust", &TutorialMessageWindow::bust_);
    }
    void OnShow() override {
        TutorialWindow::OnShow();
        const auto& m = Model();
        const bool goes_on = static_cast<bool>(m.OnNext);
        message_->SetText(LocalizationService::Get(m.Message, "no text"));
        // Leaves room for the button on the lower edge of the bubble.
        message_->Owner()->box->SetInsets(goes_on ? Rect{48, 52, 48, 24} : Rect{48, 30, 48, 26});
        accept_->SetActive(goes_on);
        bust_->SetSprite(m.Asleep ? "bust_SleepingBeauty_Sleep2" : "bust_SleepingBeauty_Happy");
        constexpr float kAside = 545;
        body_->SetAt({kAside * (static_cast<int>(m.DirectionState) - 1), 20});
    }
    void OnOpened() override {
        EndAnimation();
        TutorialWindow::OnOpened();
    }

protected:
    void AnimateShow() override {
        Tween::Kill(this);
        body_->SetAlpha(0);
        bubble_->SetScale({0.6F, 0.6F, 1});
        const Vec2 there = Home();
        speaker_->SetAt(there - Vec2{0, 120});
        Tween(this)
            .RealTime()
            .Insert(0, FadeTo(&*body_, 1, 0.2))
            .Insert(0, To(speaker_, &Box::At, &Box::SetAt, there, show_seconds).Ease(Ease::OutBack))
            .Insert(0.1, ScaleTo(&*bubble_, 1, show_seconds - 0.1).Ease(Ease::OutBack));
    }
    void AnimateClose() override {
        Tween::Kill(this);
        Tween(this).RealTime().Append(FadeTo(&*body_, 0, close_seconds));
    }
    void EndAnimation() override {
        Tween::Kill(this);
        body_->SetAlpha(1);
        bubble_->SetScale({1, 1, 1});
        speaker_->SetAt(Home());
    }

private:
    Vec2 Home() {
        home_ = home_.value_or(speaker_->At());
        return *home_;
    }
    Handle<Box> body_, speaker_;
    Handle<SceneObject> bubble_, accept_;
    Handle<Label> message_;
    Handle<Image> bust_;
    std::optional<Vec2> home_;
};

class TutorialHintWindow : public TutorialWindow<TutorialHintModel> {
public:
    static void Describe(Fields<TutorialHintWindow>& f) {
        DescribeBoth(f);
        f.Bind("body", &TutorialHintWindow::body_).Bind("body/message", &TutorialHintWindow::message_);
        f.Bind("body/anchor", &TutorialHintWindow::anchor_).Bind("speaker", &TutorialHintWindow::speaker_);
    }
    void OnShow() override {
        TutorialWindow::OnShow();
        message_->SetText(LocalizationService::Get(Model().Message, "no text"));
        speaker_->SetSprite("bust_SleepingBeauty_Happy");
        GiveBack();
        if (Model().Hint.empty()) return;
        hint_ = UIService::Current()->PoolContainer().Take(Model().Hint);
        if (hint_) anchor_->AddChild(Share(hint_.Get()), Keep::Nothing);
    }
    void OnClosed() override {
        GiveBack();
        TutorialWindow::OnClosed();
    }

protected:
    void AnimateShow() override {
        PlaySound(SoundId::PopupOpen);
        Tween::Kill(this);
        body_->SetScale({0.7F, 0.7F, 1});
        Owner()->box->SetAlpha(0);
        Tween(this)
            .RealTime()
            .Insert(0, FadeTo(Owner()->box, 1, 0.2))
            .Insert(0, ScaleTo(&*body_, 1, show_seconds).Ease(Ease::OutBack));
    }
    void AnimateClose() override {
        PlaySound(SoundId::PopupClose);
        Tween::Kill(this);
        Tween(this).RealTime().Append(FadeTo(Owner()->box, 0, close_seconds));
    }
    void EndAnimation() override {
        Tween::Kill(this);
        body_->SetScale({1, 1, 1});
        Owner()->box->SetAlpha(1);
    }

private:
    void GiveBack() {
        if (const auto hint = std::exchange(hint_, nullptr)) UIService::Current()->PoolContainer().Return(*hint);
    }
    Handle<SceneObject> body_, anchor_, hint_;
    Handle<Label> message_;
    Handle<Image> speaker_;
};

const InTemplates<TutorialMessageWindow, Window> message("TutorialMessageWindow");
const InTemplates<TutorialHintWindow, Window> hint("TutorialHintWindow");
}  // namespace
