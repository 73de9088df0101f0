// Shown at the start of the game if no time server responds. Counts down to the next attempt. Closes only when an
// attempt has succeeded.
#include <array>
#include "core/async_init.h"
#include "core/localization.h"
#include "core/start_steps.h"
#include "engine/scene/moves.h"
#include "ui/ui_manager.h"

namespace {
class TimeSyncWindow : public Popup {
public:
    static void Describe(Fields<TimeSyncWindow>& f) {
        f.Bind("#message", &TimeSyncWindow::message_)
            .Bind("#error", &TimeSyncWindow::error_)
            .Bind("#success", &TimeSyncWindow::success_);
    }
    void OnShow() override {
        for (const auto& mark : {error_, success_}) mark->SetScale({0, 0, 1});
        state_ = nullptr;
        Say(kConnecting);
        const auto start = AsyncInitService::Current();
        const auto clock = start ? start->GetComponent<SecuredTimeServiceInitComponent>() : nullptr;
        if (!clock) return;
        steps_ = {clock->OnRetryScheduled.Connect(this, &TimeSyncWindow::CountDown),
                  clock->OnRetry.Connect(this, [this] { Say(kConnecting); }), clock->OnSuccess.Connect(this, [this] {
                      Tween::Kill(this);
                      Say(kSuccess);
                      Tween(this).RealTime().Wait(1).Call([this] { Close(); });
                  })};
    }
    void OnClose() override {
        steps_ = {};
        Tween::Kill(this);
    }
    void OnBack() override {}

private:
    static constexpr auto kConnecting = "connecting", kError = "error", kSuccess = "success";

    void CountDown(double delay) {
        Tween::Kill(this);
        Tween seconds(this);
        seconds.RealTime();
        for (int left = static_cast<int>(delay) - 1; left > 0; --left)
            seconds.Wait(1).Call([this, left] { Say(kError, left); });
    }
    void Say(const char* state, int seconds = 0) {
        const auto text = [&](const std::string& part) {
            return LocalizationService::Get("window.timesync." + part + "." + state);
        };
        SetTitle(Format(text("title"), "<mspace=0.545em>" + std::to_string(seconds) + "</mspace>"));
        message_->SetText(text("message"));
        if (std::exchange(state_, state) == state) return;
        Pop(error_, state == kError);
        Pop(success_, state == kSuccess);
    }
    void Pop(const Handle<SceneObject>& mark, bool on) {
        Tween::Kill(mark);
        if (on) mark->SetScale({0, 0, 1});
        Tween(this).RealTime().Tagged(mark).Append(
            ScaleTo(mark.Get(), Vec3{on ? 1.F : 0.F, on ? 1.F : 0.F, 1}, on ? 0.25 : 0.1)
                .Ease(on ? Ease::OutBack : Ease::OutQuad));
    }
    Handle<Label> message_;
    Handle<SceneObject> error_, success_;
    const char* state_ = nullptr;
    std::array<Connection, 3> steps_;
};
const InTemplates<TimeSyncWindow, Popup> registered("TimeSyncWindow");
}  // namespace
