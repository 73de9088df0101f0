// After an event is over, the player may stay on its island for some time. A button shows how long. Short messages
// above the board warn before the time is up. Then the player is taken to the main island.
#include "core/localization.h"
#include "engine/scene/moves.h"
#include "events/event_windows.h"
#include "fields/travel.h"
#include "ui/hint_line.h"
#include "ui/message.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "windows/events/event_button.h"
#include "windows/events/event_look.h"

namespace {
class LastChanceButton : public EventButton {
public:
    static void Describe(Fields<LastChanceButton>& f) { f.Bind("face/label", &LastChanceButton::label_); }
    void Show(EventGame& event) override {
        EventButton::Show(event);
        label_->SetText(LocalizationService::Get("window.main.eventTimer"));
        next_warning_ = NextWarning(event.LastChance->SecondsLeft());
        Follow(*event.LastChance);
        DefaultSafeQueueBuilder::BuildAndRun("OpenLastChanceWindow", SafeQueuePriority::DEFAULT, true,
                                             {this, &LastChanceButton::OnClick});
    }

protected:
    void ShowTime() override {
        EventButton::ShowTime();
        const double left = Event()->LastChance->SecondsLeft();
        if (left <= 0 || left >= next_warning_) return;
        next_warning_ = NextWarning(left);
        if (UIService::Current()->IsAnyOpen()) return;
        const int seconds = static_cast<int>(left) + 1, minutes = (seconds + 59) / 60;
        HintLine::AddError("message.error.timeLeft", seconds >= 60 ? std::to_string(minutes) + Unit("minute")
                                                                   : std::to_string(seconds) + Unit("second"));
    }
    void OnClick() override {
        const auto event = Event();
        if (!event || event->IsEnd()) return;
        Message{.Title = EventLook::EventText(event->Settings.WindowKey, "title"),
                .Text = EventLook::EventText(event->Settings.WindowKey, "timer.message"),
                .Timer = event->LastChance,
                .OnAccept = Message::Nothing()}
            .Show();
    }

private:
    // Returns the time of the next warning, in seconds before the end. The player is warned every minute in the last
    // ten minutes, every ten seconds in the last minute, and every second in the last ten seconds.
    static int NextWarning(double left) {
        const int seconds = static_cast<int>(std::min(left, 600.0));
        return seconds > 60 ? seconds - seconds % 60 : seconds > 10 ? seconds - seconds % 10 : seconds;
    }
    static std::string Unit(const char* name) {
        return LocalizationService::Get(std::string("common.abbreviation.") + name);
    }
    Handle<Label> label_;
    int next_warning_ = 0;  // In seconds before the end.
};
const InTemplates<LastChanceButton, EventButton> button("LastChanceButton");

class LastChancePlace : public Behaviour {
public:
    static void Describe(Fields<LastChancePlace>& f) {
        f.Bind("lastChanceCanvasGroup", &LastChancePlace::button_).Bind("offerSlots", &LastChancePlace::offers_);
    }
    void OnEnabled() override {
        button_->Owner()->SetActive(false);
        offers_->SetActive(true);
        const auto events = EventGamesLogicComponent::Current();
        if (!events) return;
        starts_ = events->OnLastChanceStart.Connect(this, &LastChancePlace::Begin);
        for (const auto& event : events->EventGames())
            if (event->State() == EventGameState::LastChance) Begin(*event);
    }
    void OnDisabled() override {
        starts_.Stop();
        ends_.Stop();
    }

private:
    void Begin(EventGame& event) {
        if (!event.Settings.IsHere()) return;
        const auto key = event.Settings.WindowKey;
        if (!event.LastChance->IsStarted) return TakeHome(key);  // No time left: the player must leave at once.
        offers_->SetActive(false);                               // The button takes the place of the offers.
        button_->Owner()->SetActive(true);
        button_->Show(event);
        ends_ = event.LastChance->OnComplete.Connect(this, [this, key] {
            button_->Owner()->SetActive(false);
            UIService::Current()->CloseWindow(Message::kWindow);
            TakeHome(key);
        });
    }
    static void TakeHome(std::string_view key) {
        UIService::Current()->ShowWindow(
            EventPreview{.Key = std::string(key), .OnClosed = Always{TravelService::GoHome}});
    }
    Handle<LastChanceButton> button_;
    Handle<SceneObject> offers_;
    Connection starts_, ends_;
};
const InTemplates<LastChancePlace> place("LastChancePlace");
}  // namespace
