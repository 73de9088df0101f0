#include "events/event_game.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "core/unsaved.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "events/event_manager.h"
#include "events/event_stages.h"
#include "events/firefly_rule.h"
#include "ui/safe_queue.h"
#include "world/sky/fireflies.h"

void EventGame::OnRegisterEntity(ECSEntity& manager) {
    manager_ = dynamic_cast<EventGamesLogicComponent*>(&manager);
    TimeController = AddToCollection(New<TimerComponent>());
    TimeController->OnComplete.Connect(this, &EventGame::NextState);
    LastChance = AddToCollection(New<TimerComponent>());
    if (const auto constants = GameData<ConstantsDataManager>()) LastChance->Delay = constants->EventLastChanceDelay;
    LastChance->OnComplete.Connect(this, &EventGame::StopLastChance);
}

int EventGame::Step() const { return Settings.StepName.empty() ? 0 : CurrencyHelper::Balance(Settings.StepName); }
int EventGame::Price() const {
    if (Steps.empty()) return 0;
    const auto& prices = Steps[std::min(static_cast<std::size_t>(std::max(0, Step())), Steps.size() - 1)].Prices;
    return prices.empty() ? 0 : prices.front().Amount;
}
bool EventGame::IsLastStep() const { return Step() + 1 == static_cast<int>(Steps.size()); }
bool EventGame::IsCompleteStep() const { return Step() >= static_cast<int>(Steps.size()); }
std::string EventGame::Name() const {
    return std::string(kEnumNames<EventGameType>[static_cast<std::size_t>(EventType)]);
}
std::string EventGame::AnalyticKey() const { return Name() + "_" + std::to_string(Id); }
bool EventGame::IsEnd() const {
    if (Settings.IsIsland())
        return state_ == EventGameState::LastChance && !LastChance->IsStarted && !Settings.IsHere();
    return state_ == EventGameState::Finished && DateTimeExtension::GetCurrentTime() >= EndTime;
}

bool EventGame::IsAhead() const { return StartTime > DateTimeExtension::GetCurrentTime(); }

void EventGame::Schedule(const GameEventServerConfig& entry) {
    const auto intro = entry.Start + TimeSpan::Of(Settings.HasIntro ? 3600.0 * entry.IntroDuration : 0);
    if (state_ == EventGameState::Default) StartTime = entry.Start;
    if (IntroTime == intro && EndTime == entry.End) return;
    IntroTime = intro;
    EndTime = entry.End;
    if (state_ != EventGameState::Default) SetState(state_);
}

void EventGame::ForceSetState(EventGameState state) {
    state_ = state;
    MarkUnsaved();
    if (manager_) manager_->OnStateChanged(*this);
}

void EventGame::NextState() {
    const bool is_short = Settings.Group == EventGroup::Short;
    switch (state_) {
        case EventGameState::Default:
        case EventGameState::Start:
            return SetState(Settings.Group == EventGroup::Seasonal ? EventGameState::InProgress
                                                                   : EventGameState::Preview);
        case EventGameState::Preview:
            // If the time is up before the player has started a short event, the event is over.
            if (is_short && EndTime <= DateTimeExtension::GetCurrentTime()) return SetState(EventGameState::Finished);
            return SetState(EventGameState::InProgress);
        case EventGameState::InProgress:
            return SetState(is_short              ? EventGameState::Finished
                            : Settings.IsIsland() ? EventGameState::TargetAccomplished
                                                  : EventGameState::Complete);
        case EventGameState::TargetAccomplished:
            return SetState(EventGameState::Complete);
        default:
            return Finish();
    }
}

void EventGame::SetState(EventGameState state) {
    const bool is_new = state != state_;
    // Stop the timer before ForceSetState(), whose listeners show the remaining time.
    if (state > EventGameState::TargetAccomplished) TimeController->Stop();
    ForceSetState(state);
    if (const auto rule = GetComponent<EventRule>(); rule && state != EventGameState::InProgress) rule->TakeOff();
    if (state > EventGameState::InProgress && Settings.IsIsland() && Settings.IsHere()) FireflyRule::SendNone();
    switch (state) {
        case EventGameState::Start:
            return NextState();
        case EventGameState::Preview:
            RunUntil(Settings.Group == EventGroup::Short ? EndTime : IntroTime);
            // If the announcement ended while the player was away, begin the event before any other timer completes, so
            // that buildings finished in the meantime count for it. Timers complete in the order of their end times.
            if (Settings.Group != EventGroup::Short && TimeController->IsComplete())
                TimeController->Start(DateTime::OfUnix(0));
            break;
        case EventGameState::InProgress:
            if (const auto rule = Settings.IsHere() ? EventRule::Of(EventType) : nullptr) {
                rule->IsNew = is_new;
                RegisterComponent(rule);
            }
            // If an event without tokens ends while the player is on another island, wait until they are back: they
            // would miss what happens at the end, such as a season's last conversation.
            if (Settings.TokenName.empty() && !Settings.IsHere()) break;
            RunUntil(EndTime);
            manager_->OnStart(*this);
            break;
        case EventGameState::TargetAccomplished:
            RunUntil(EndTime);
            manager_->OnStart(*this);
            break;
        case EventGameState::Complete:
        case EventGameState::Buy:
            ShowEnd();
            break;
        case EventGameState::Finished:
            if (!is_new) break;
            if (Settings.Group == EventGroup::Short) CollectFireflies({});
            manager_->OnStop(*this);
            break;
        default:
            break;
    }
}
void EventGame::RunUntil(DateTime end) {
    TimeController->Delay = static_cast<int>(std::clamp<std::int64_t>((end - StartTime).WholeSeconds(), 1, INT32_MAX));
    TimeController->Start(StartTime);
}

// Grants the rewards of fireflies that the player hasn't tapped. Then waits for a calm moment, and raises OnStop, which
// opens the event's window. If the player has ended the event by then, OnStop isn't raised.
void EventGame::ShowEnd() {
    const auto tell = [this] { manager_->OnStop(*this); };
    const auto show = [this, tell] {
        if (state_ == EventGameState::Complete || state_ == EventGameState::Buy) CollectFireflies({this, tell});
    };
    CollectFireflies({});
    DefaultSafeQueueBuilder::BuildAndRun(Name() + "_Complete", SafeQueuePriority::DEFAULT, true, {this, show});
}
void EventGame::CollectFireflies(Later<> done) const {
    const auto fireflies = BoardPart<FireflyLogicComponent>();
    if (fireflies && Settings.IsHere()) fireflies->CollectOfEvents(std::move(done));
    else done();
}

void EventGame::ForgetTokens() const {
    for (const auto currency : {Settings.TokenName, Settings.StepName})
        if (const int left = currency.empty() ? 0 : CurrencyHelper::Balance(currency); left > 0)
            CurrencyHelper::Spend({currency, left});
}
void EventGame::Finish() {
    if (state_ == EventGameState::Finished || state_ == EventGameState::LastChance) return;
    const bool has_won = Step() > 0 || CurrencyHelper::Balance(Settings.TokenName) > 0;
    ForgetTokens();
    if (!Settings.IsIsland()) return SetState(EventGameState::Finished);
    if (Settings.IsHere() && has_won) LastChance->Start();
    SetState(EventGameState::LastChance);
    if (Settings.IsHere()) manager_->OnLastChanceStart(*this);
}
void EventGame::StopLastChance() {
    if (state_ != EventGameState::LastChance) return;
    if (LastChance->IsStarted) LastChance->Stop();
    // The state is the same, but IsEnd() may be true now, and listeners must check it.
    ForceSetState(state_);
}
void EventGame::Kill() {
    if (IsEnd()) return;
    // Grants the rewards of fireflies that the player hasn't tapped. Must come before SendGifts(): the tokens may be
    // enough for another stage.
    CollectFireflies({});
    if (const int resting =
            Settings.TokenName.empty() ? 0 : FireflyLogicComponent::TakeFromMainIsland(Settings.TokenName))
        PurseService::Current()->MakeDeal({std::string(Settings.TokenName), resting});
    EndTime = DateTimeExtension::GetCurrentTime();
    if (state_ < EventGameState::Finished) {
        EventStages::SendGifts(*this);
        Finish();
    }
    manager_->OnKill(*this);
}
