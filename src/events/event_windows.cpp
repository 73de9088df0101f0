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

// By the events' ids, since the game was opened. Who comes home from another island has read it.
struct Announced : Object {
    std::set<int> Ids;
};
class AnnouncedService : public QvService<Announced> {};

std::string QueueId(const EventGame& event) { return "EventWindow" + std::to_string(event.Id); }

// `use` gets what the window of the event shows, as it stands with it now.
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
void KeepWorkshop(EventGame& event) {
    if (event.EventType != EventGameType::MagicWorkshop || !event.Settings.IsHere()) return;
    if (event.State() == State::InProgress || event.State() == State::Complete) Workshop::Open();
    if (const auto workshop = Workshop::Current()) workshop->UpdateMarks();  // none once time is up
    // An empty kettle has nothing to tell of. Its window, where it is open, ends the event by itself.
    if (event.State() == State::Complete && Workshop::Current()->IsEmpty() &&
        !UIService::Current()->IsShown(WorkshopOrders::kWindow))
        event.Finish();
    if (event.State() == State::Finished) Workshop::Close();
}

// Whether there is anything to tell without being asked.
bool IsNews(const EventGame& event) {
    switch (event.Settings.Group) {
        case EventGroup::Short:
            return event.State() == State::Preview || event.State() == State::InProgress;
        case EventGroup::Seasonal:
            return event.State() == State::Complete;
        default:  // once its time has come there is nothing to announce, though it may still wait for its first guest
            if (event.State() == State::Preview) return DateTimeExtension::GetCurrentTime() < event.IntroTime;
            return event.State() <= State::Buy;
    }
}
void ShowSoon(EventGame& event) {
    constexpr double kCalm = 10;  // seconds since the last window
    if (!EventWindows::IsInSight(event) || !IsNews(event)) return;
    const auto show = [&event] {
        if (IsNews(event)) Show(event);
    };
    const auto action = DefaultSafeQueueBuilder::Build(QueueId(event), SafeQueuePriority::DEFAULT, {&event, show});
    action->AddCondition(CalmQueueConditionComponent(kCalm));
    action->AddCondition(TutorialQueueConditionComponent(  // which no window may interrupt
        {Lesson::Helper}, TutorialQueueConditionComponent::TutorialState::NotStartedOrCompleted));
    QueueService::Current()->AddAction(action, true);
}
void CloseAll(EventGame& event) {  // that tells of one that was taken away
    const auto close = [](const char* window) {
        if (const auto shown = UIService::Current()->GetShowed(window)) shown->CloseNow();
    };
    QueueService::Current()->RemoveAction(QueueId(event));
    WithWindow(event, [&](const auto& window) { close(window.kWindow); });
    for (const auto* window : {EventPreview::kWindow, EventHint::kWindow, EventAlmost::kWindow}) close(window);
    if (event.Settings.Group == EventGroup::Seasonal) close(SeasonPieces::kWindow);  // of its quest, which is gone
}
// The island drifted off while the game was closed, and she is at home.
void TellThatItHasGone(EventGame& event) {
    constexpr int kBeforeItsGifts = SafeQueuePriority::DEFAULT + 1;
    const EventPreview window{std::string(event.Settings.WindowKey)};
    DefaultSafeQueueBuilder::BuildAndRun(QueueId(event), kBeforeItsGifts, true,
                                         Always{[window] { UIService::Current()->ShowWindow(window); }});
    event.StopLastChance();
}
constexpr auto kExplanation = "EventHint";
// Who comes to an island is told how it is played, until she has made something there.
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
    auto* panel = tokens ? tokens->Where()->GetBelow<Button>() : nullptr;
    if (panel) Window::Of(*panel->Where())->Hints().ShowArrow(*panel->Where(), seconds, {}, 1.5F);
}

void EventWindows::OnRegisterEntity(ECSEntity&) {
    if (!AnnouncedService::Current()) AnnouncedService::SetManager(New<Announced>());
    const auto announced = AnnouncedService::Current();
    const auto events = EventGamesLogicComponent::Current();
    for (const auto& event : events->EventGames()) {
        if (event->State() == State::LastChance && !event->Settings.IsHere()) {
            TellThatItHasGone(*event);
            continue;
        }
        known_[event->Id] = event->State();
        const bool is_known = event->Settings.Group != EventGroup::Short && announced->Ids.contains(event->Id);
        if (event->State() == State::Preview && !is_known) ShowSoon(*event);
        KeepWorkshop(*event);
        ExplainToNewcomer(*event);
    }
    if (EventSettings::Of(EventGameType::MagicWorkshop).IsHere()) Workshop::EmptyForgotten();
    events->OnStateChanged.Connect(this, &EventWindows::Follow);
    events->OnStop.Connect(this, ShowSoon);
    events->OnKill.Connect(this, CloseAll);
}
// Once it is over, how it is played is no use to anybody, and to end a wait may cost more or bring less.
static void CloseWhatIsOver(const EventGame& event) {
    const auto ui = UIService::Current();
    const auto* hint = ui->GetShowedModel<EventHint>();
    if (hint && hint->Picture == event.Settings.WindowKey) ui->CloseWindow(EventHint::kWindow);
    ui->CloseWindow(SkipTimerOffer::kWindow);
}
void EventWindows::Follow(EventGame& event) {
    KeepWorkshop(event);
    if (event.State() > State::TargetAccomplished) CloseWhatIsOver(event);
    const auto known = known_.find(event.Id);
    const bool is_new = known == known_.end() || known->second != event.State();
    known_[event.Id] = event.State();
    const bool begins = event.State() == State::InProgress && event.Settings.Group != EventGroup::Short;
    if (is_new && (event.State() == State::Preview || begins)) ShowSoon(event);
}
