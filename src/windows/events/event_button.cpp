#include "windows/events/event_button.h"
#include "core/localization.h"
#include "engine/scene/moves.h"
#include "events/event_windows.h"
#include "events/workshop.h"
#include "ui/hint_arrows.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "ui/warning_mark.h"
#include "windows/events/event_look.h"

static const InTemplates<EventButton> registered("EventButton");

void EventButton::Describe(Fields<EventButton>& f) {
    f.Field("in_window", &EventButton::in_window_)
        .Bind("face/anchor", &EventButton::icon_)
        .Bind("face/timer", &EventButton::timer_);
    f.Bind("face/timer/label", &EventButton::time_);
}
void EventButton::OnCreated() {
    Owner()->Get<Button>()->OnClick.Connect(this, [this] {
        if (event_ && !UIService::Current()->IsAnyOpen()) OnClick();
    });
}
void EventButton::Show(EventGame& event) {
    event_ = &event;
    icon_->Show(std::string(event.Settings.WindowKey) + "Icon");
    Follow(*event.TimeController);
}
void EventButton::Follow(TimerComponent& timer) {
    countdown_ = &timer;
    ticks_ = timer.OnTimeChanged.Connect(this, &EventButton::ShowTime);
    ShowTime();
}
void EventButton::ShowTime() {
    timer_->SetActive(!in_window_ && countdown_ && countdown_->IsStarted);
    if (countdown_) time_->SetText(EventLook::ShortTimeLeft(*countdown_));
}
void EventButton::OnClick() { EventWindows::Open(*event_); }

namespace {
// Button of the workshop. Marks show the state of the current order. While the player can start or collect the order,
// an arrow points at the button every few seconds.
class WorkshopButton : public EventButton {
public:
    static void Describe(Fields<WorkshopButton>& f) {
        f.Bind("shine", &WorkshopButton::shine_).Bind("face/markMana", &WorkshopButton::lacks_light_);
        f.Bind("face/markComplete", &WorkshopButton::complete_).Bind("face/markClock", &WorkshopButton::brews_);
        f.Bind("face/markWaiting", &WorkshopButton::ready_).Bind("face/markComingSoon", &WorkshopButton::soon_);
        f.Bind("face/markComingSoon/label", &WorkshopButton::soon_label_);
    }
    void Show(EventGame& event) override {
        EventButton::Show(event);
        soon_->SetActive(event.State() == EventGameState::Preview);
        soon_label_->SetText(LocalizationService::Get("window.main.event"));
        const auto workshop = Workshop::Current();
        changes_ = workshop ? workshop->OnChanged.Connect(this, &WorkshopButton::Refresh) : Connection();
        Refresh();
    }
    void OnDisabled() override {
        EventButton::OnDisabled();
        changes_.Stop();
        Point(false);
    }

private:
    void Refresh() {
        using State = Workshop::State;
        const auto workshop = Workshop::Current();
        const auto is = [&](State state) { return workshop && workshop->Order() && workshop->GetState() == state; };
        const bool has_pieces = is(State::Waiting) && !workshop->IsMissingPieces();
        const bool ready = has_pieces && workshop->Missing().empty();
        lacks_light_->SetActive(has_pieces && !ready);
        ready_->Show(ready);
        complete_->SetActive(is(State::Complete));
        brews_->SetActive(is(State::InProgress));
        shine_->SetActive(ready || is(State::Complete));
        Point(ready || is(State::Complete));
    }
    void Point(bool on) {
        if (std::exchange(points_, on) == on) return;
        Tween::Kill(this);
        if (on) return PointAfter(5);
        if (const auto queue = QueueService::Current()) queue->RemoveAction(kArrow);
        if (auto* window = Window::Of(*Owner())) window->Hints().HideArrow(*Owner());
    }
    void PointAfter(double seconds) {
        Tween(this).Wait(seconds).Call([this] {
            DefaultSafeQueueBuilder::BuildAndRun(kArrow, SafeQueuePriority::DEFAULT, true,
                                                 {this, [this] {
                                                      Window::Of(*Owner())->Hints().ShowArrow(*Owner(), 2, {}, 1.5F);
                                                      PointAfter(7);
                                                  }});
        });
    }
    static constexpr auto kArrow = "WorkshopShowArrow";
    Handle<SceneObject> shine_, lacks_light_, complete_, brews_, soon_;
    Handle<WarningMark> ready_;
    Handle<Label> soon_label_;
    Connection changes_;
    bool points_ = false;
};
const InTemplates<WorkshopButton, EventButton> workshop("WorkshopButton");

// Shows and hides the event buttons on the main screen. Each group of events has one button.
class EventPlaces : public Behaviour {
public:
    static void Describe(Fields<EventPlaces>&) {}
    void OnEnabled() override {
        const auto events = EventGamesLogicComponent::Current();
        if (!events) return Refresh(false);
        for (auto* signal : {&events->OnStateChanged, &events->OnStart})
            changes_.push_back(signal->Connect(this, [this](EventGame&) { Refresh(true); }));
        changes_.push_back(events->OnKill.Connect(this, [this](EventGame&) { Refresh(false); }));
        Refresh(false);
    }
    void OnDisabled() override { changes_.clear(); }

private:
    struct Place {
        const char* panel;
        EventGroup group;
    };
    static constexpr Place kPlaces[] = {{"ShortEventMarker", EventGroup::Short},
                                        {"WorkshopEventMarker", EventGroup::Workshop},
                                        {"Token", EventGroup::Middle},
                                        {"EventToken", EventGroup::Long}};

    SceneObject* Panel(const Place& place) const {
        return Owner()->Find(std::string("#ResourcePanelContainerDown") + place.panel);
    }
    // Null if the group has no event to show on this island.
    static Handle<EventGame> EventOf(EventGroup group) {
        const auto events = EventGamesLogicComponent::Current();
        const auto event = events ? events->Active(group) : nullptr;
        const bool runs =
            event && event->State() >= EventGameState::Preview && event->State() < EventGameState::Finished;
        return runs && (EventWindows::IsInSight(*event)) ? event : nullptr;
    }
    void Refresh(bool animated) {
        for (const auto& place : kPlaces) {
            const auto event = EventOf(place.group);
            auto* panel = Panel(place);
            const bool shown = panel->IsOn() && panel->box->interactive;  // False while the panel disappears.
            if (event) {
                panel->SetActive(true);
                panel->Find("panel")->Get<EventButton>()->Show(*event);
            }
            if (animated && shown == static_cast<bool>(event)) continue;
            Tween::Kill(panel);
            panel->box->interactive = static_cast<bool>(event);
            if (animated) ComeOrGo(*panel, static_cast<bool>(event));
            else panel->SetActive(static_cast<bool>(event)), panel->SetScale({1, 1, 1});
        }
    }
    void ComeOrGo(SceneObject& panel, bool comes) {
        panel.SetScale(comes ? Vec3{0, 0, 1} : Vec3{1, 1, 1});
        Tween(this)
            .Tagged(&panel)
            .Append(
                ScaleTo(&panel, comes ? Vec3{1, 1, 1} : Vec3{0, 0, 1}, 0.35).Ease(comes ? Ease::OutBack : Ease::InBack))
            .Call([panel = Handle(&panel), comes] { panel->SetActive(comes); });
    }
    std::vector<Connection> changes_;
};
const InTemplates<EventPlaces> places("EventPlaces");
}  // namespace
