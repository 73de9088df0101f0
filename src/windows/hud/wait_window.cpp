#include "core/audio_service.h"
#include "core/localization.h"
#include "engine/app/application.h"
#include "engine/scene/moves.h"
#include "ui/ui_manager.h"
#include "ui/waiting.h"

namespace {
class WaitWindow : public Showing<Waiting, Window> {
public:
    static void Describe(Fields<WaitWindow>& f) { f.Bind("#text", &WaitWindow::text_); }

    void OnShow() override {
        constexpr auto kUsual = "window.wait.message";
        text_->SetText(Model().Text.value_or(LocalizationService::Get(kUsual, kUsual)));
        if (Model().Timeout > 0) Tween(this).RealTime().Tagged(text_).Wait(Model().Timeout).Call([this] { Close(); });
        if (!Model().ClosesOnFocus) return;
        const auto back = [this](bool is_back) {
            // Check again: the window may show another Waiting by now.
            if (is_back && Model().ClosesOnFocus) Close();
        };
        focus_ = Application::OnFocus.Connect(this, back);
        pause_ = Application::OnPause.Connect(this, [back](bool paused) { back(!paused); });
    }
    void OnClose() override {
        Tween::Kill(text_);
        focus_.Stop();
        pause_.Stop();
    }
    void OnBack() override {}  // The player can't close this window.

protected:
    void AnimateShow() override {
        Owner()->box->SetAlpha(0);
        Fade(1);
    }
    void AnimateClose() override {
        PlaySound(SoundId::PopupClose);
        Fade(0);
    }

private:
    void Fade(float alpha) {
        Tween::Kill(this);
        Tween(this).RealTime().Append(FadeTo(Owner()->box, alpha, 0.2));
    }
    Handle<Label> text_;
    Connection focus_, pause_;
};
const InTemplates<WaitWindow, Window> registered("WaitWindow");
}  // namespace
