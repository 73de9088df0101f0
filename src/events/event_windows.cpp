#include "events/event_windows.h"
#include <set>
#include "core/game_time.h"
#include "core/localization.h"
#include "events/event_manager.h"
#include "events/workshop.h"
#include "fields/field_def.h"
#include "profile/profile_manager.h"
#include "trade/flights.h"
#include "tutorial/progress.h"
#include "ui/hint_arrows.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "ui/window_conditions.h"
#include "world/skip_timer.h"

namespace {
using State = EventGameState;

// Ids of the events that were announced since the start of the game. So they aren't announced again when the player
// returns from another island.
struct Announced : Object {
    std::set<int> Ids;
};
class AnnouncedService : public QvService<Announced> {};

std::string QueueId(const EventGame& event) { return "EventWindow" + std::to_string(event.Id); }

// Calls `use` with the window data that fits the event's current state.
template <class Use>
void WithWindow(EventGame& event, const Use& use) {
    if (event.State() == State::Preview && event.Settings.Group != EventGroup::Short)
        return use(EventPreview{std::string(event.Settings.WindowKey), &event});
    switch (event.Settings.Group) {
        case EventGroup::Middle:
            return use(RushStages{&event});
        case EventGroup::Long:
            return use(IslandStages{&event});
        case EventGroup::Workshop:
            return use(WorkshopOrders{&event});
        default:
            return use(ShortEvent{&event});
    }
}
void Show(EventGame& event) {
    if (event.State() == State::Preview) AnnouncedService::Current()->Ids.insert(event.Id);
    WithWindow(event, [](auto window) { UIService::Current()->ShowWindow(std::move(window)); });
}
void UpdateWorkshop(EventGame& event) {
    if (event.EventType != EventGameType::MagicWorkshop || !event.Settings.IsHere()) return;
    if (event.State() == State::InProgress || event.State() == State::Complete) Workshop::Open();
    if (const auto workshop = Workshop::Current()) workshop->UpdateMarks();  // Removes the marks when the time is up.
    // If the time is up and the workshop is empty, there is nothing to give back: end the event without a window. If
    // the window is open already, the window ends the event.
    if (event.State() == State::Complete && Workshop::Current()->IsEmpty() &&
        !UIService::Current()->IsShown(WorkshopOrders::kWindow))
        event.Finish();
    if (event.State() == State::Finished) Workshop::Close();
}

// Returns true if the event's window should open by itself.
bool IsNews(const EventGame& event) {
    switch (event.Settings.Group) {
        case EventGroup::Short:
            return event.State() == State::Preview || event.State() == State::InProgress;
        case EventGroup::Seasonal:
            return event.State() == State::Complete;
        // An event that is due isn't announced any more, even if its state is still Preview.
        default:
            if (event.State() == State::Preview) return DateTimeExtension::GetCurrentTime() < event.IntroTime;
            return event.State() <= State::Buy;
    }
}
void ShowSoon(EventGame& event) {
    constexpr double kCalm = 10;  // No window must have been open for this many seconds.
    if (!EventWindows::IsInSight(event) || !IsNews(event)) return;
    const auto show = [&event] {
        if (IsNews(event)) Show(event);
    };
    const auto action = DefaultSafeQueueBuilder::Build(QueueId(event), SafeQueuePriority::DEFAULT, {&event, show});
    action->AddCondition(CalmQueueConditionComponent(kCalm));
    // If the lesson about red-caps has begun, wait until it is completed: no window may interrupt it.
    action->AddCondition(TutorialQueueConditionComponent(
        {Lesson::Helper}, TutorialQueueConditionComponent::TutorialState::NotStartedOrCompleted));
    QueueService::Current()->AddAction(action, true);
}
// Closes all windows about an event that was ended early.
void CloseAll(EventGame& event) {
    const auto close = [](const char* window) {
        if (const auto shown = UIService::Current()->GetShowed(window)) shown->CloseNow();
    };
    QueueService::Current()->RemoveAction(QueueId(event));
    WithWindow(event, [&](const auto& window) { close(window.kWindow); });
    for (const auto* window : {EventPreview::kWindow, EventHint::kWindow, EventAlmost::kWindow}) close(window);
    // Seasons have one more window, which the season's quest opens.
    if (event.Settings.Group == EventGroup::Seasonal) close(SeasonPieces::kWindow);
}
// Tells the player that the event's island disappeared while the game was closed.
void ShowIslandGone(EventGame& event) {
    constexpr int kBeforeItsGifts = SafeQueuePriority::DEFAULT + 1;
    const EventPreview window{std::string(event.Settings.WindowKey)};
    DefaultSafeQueueBuilder::BuildAndRun(QueueId(event), kBeforeItsGifts, true,
                                         Always{[window] { UIService::Current()->ShowWindow(window); }});
    event.StopLastChance();
}
constexpr auto kExplanation = "EventHint";
// Explains at each start how the event is played, if the player is on its island and hasn't made a piece there yet.
void ExplainToNewcomer(EventGame& event) {
    const auto island = PlayedFieldDef();
    if (!event.Settings.IsIsland() || !event.Settings.IsHere() || !island || island->IsAnyPieceBuilt()) return;
    const auto explain = [&event] {
        if (event.State() < State::Complete) EventWindows::Explain(event);
    };
    DefaultSafeQueueBuilder::BuildAndRun(kExplanation, SafeQueuePriority::DEFAULT, true, {&event, explain});
}
}  // namespace

void EventWindows::Open(EventGame& event) {
    QueueService::Current()->RemoveAction(QueueId(event));
    if (EventWindows::IsInSight(event)) Show(event);
}
bool EventWindows::IsInSight(const EventGame& event) {
    return event.Settings.IsHere() ||
           ProfileService::Current()->CurrentProfile()->PlayedFieldName() == GameFieldNames::MAIN_FIELD_NAME;
}
void EventWindows::Explain(const EventGame& event) {
    QueueService::Current()->RemoveAction(kExplanation);
    const std::string key(event.Settings.WindowKey);
    const auto text = [&](const char* which) { return LocalizationService::Get("window.event." + key + which); };
    UIService::Current()->ShowWindow(EventHint{text(".title"), text(".hint.message"), key});
}

void EventWindows::PointAtPanel(const EventGame& event, float seconds) {
    const auto tokens = FlightTarget::Of(event.Settings.TokenName);
    auto* panel = tokens ? tokens->Owner()->GetBelow<Button>() : nullptr;
    if (panel) Window::Of(*panel->Owner())->Hints().ShowArrow(*panel->Owner(), seconds, {}, 1.5F);
}

void EventWindows::OnRegisterEntity(ECSEntity&) {
    if (!AnnouncedService::Current()) AnnouncedService::SetManager(New<Announced>());
    const auto announced = AnnouncedService::Current();
    const auto events = EventGamesLogicComponent::Current();
    for (const auto& event : events->EventGames()) {
        if (event->State() == State::LastChance && !event->Settings.IsHere()) {
            ShowIslandGone(*event);
            continue;
        }
        known_[event->Id] = event->State();
        const bool is_known = event->Settings.Group != EventGroup::Short && announced->Ids.contains(event->Id);
        if (event->State() == State::Preview && !is_known) ShowSoon(*event);
        UpdateWorkshop(*event);
        ExplainToNewcomer(*event);
    }
    if (EventSettings::Of(EventGameType::MagicWorkshop).IsHere()) Workshop::CloseAfterAbsence();
    events->OnStateChanged.Connect(this, &EventWindows::Follow);
    events->OnStop.Connect(this, ShowSoon);
    events->OnKill.Connect(this, CloseAll);
}
// When an event is over, closes the windows that don't fit any more: the explanation of the event, and the offer to
// finish a timer early, whose price or reward may have changed.
static void CloseOutdatedWindows(const EventGame& event) {
    const auto ui = UIService::Current();
    const auto* hint = ui->GetShowedModel<EventHint>();
    if (hint && hint->Picture == event.Settings.WindowKey) ui->CloseWindow(EventHint::kWindow);
    ui->CloseWindow(SkipTimerOffer::kWindow);
}
void EventWindows::Follow(EventGame& event) {
    UpdateWorkshop(event);
    if (event.State() > State::TargetAccomplished) CloseOutdatedWindows(event);
    const auto known = known_.find(event.Id);
    const bool is_new = known == known_.end() || known->second != event.State();
    known_[event.Id] = event.State();
    const bool begins = event.State() == State::InProgress && event.Settings.Group != EventGroup::Short;
    if (is_new && (event.State() == State::Preview || begins)) ShowSoon(event);
}
