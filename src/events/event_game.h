// One occurrence of an event. It walks through its states by itself, as time passes and as its windows tell it to:
//
//     a rush, the workshop: Preview - InProgress - Complete - Finished
//     an island:            Preview - InProgress - TargetAccomplished - Complete - LastChance
//     a short one:          Preview - InProgress - Finished
//     a season:             InProgress - Complete - Finished
//
// The manager (event_manager.h) owns it, tells everybody of its changes, and keeps it in the player's save.
#pragma once
#include "core/timer.h"
#include "events/event_definitions.h"
#include "events/event_schedule.h"
#include "pieces/event_settings.h"

class EventGamesLogicComponent;

enum class EventGameState {  // saved by number
    Default,                 // it has not begun
    Start,                   // only in old saves
    Preview,                 // it is announced; a short one begins as soon as the player agrees
    InProgress,
    TargetAccomplished,  // all steps of an island are bought, and it is still open
    Complete,            // time is up: what was reached can be taken
    Buy,                 // the same, and the step that was missing has been bought
    Finished,
    LastChance,  // an island stays open for the player who is there, but brings nothing more
};

class EventGame : public Component<EventGame, ECSEntity> {
public:
    EventGame(int id, EventGameType type) : Id(id), EventType(type), Settings(EventSettings::Of(type)) {}
    const int Id;  // from the schedule
    const EventGameType EventType;
    const EventSettings& Settings;

    DateTime StartTime, IntroTime, EndTime;  // by the schedule; until IntroTime it is only announced
    DateTime PlayerStartTime;                // when it began for this player
    DateTime AheadSince;                     // of one that lies ahead again: when the game began and found it so
    std::int64_t HadFor = 0;                 // and how many seconds she had had it, less what earlier starts used up
    std::vector<EventGameStepDef> Steps;
    bool IsShowed = false;   // its window, to the player
    int ShowedProgress = 0;  // there

    Handle<TimerComponent> TimeController;  // to the end of its state
    Handle<TimerComponent> LastChance;      // of an island

    EventGameState State() const { return state_; }
    void NextState();
    void SetState(EventGameState state);  // also the one that it is in: then all that belongs to that is there again
    void ForceSetState(EventGameState state);  // nothing but the state, and everybody hears of it

    int Step() const;             // bought so far
    int Price() const;            // of the next one, in tokens
    bool IsLastStep() const;      // it is the next one
    bool IsCompleteStep() const;  // all are bought
    bool IsEnd() const;           // it is over, and can be forgotten; an island not before she has left it
    bool IsAhead() const;         // by its schedule it hasn't begun yet: the clock was wrong then, or is now
    std::string Name() const;     // "GnomeRush"
    std::string AnalyticKey() const;

    void Schedule(const GameEventServerConfig& entry);  // its times

    // The player has seen its end and taken what she reached. Its tokens are worth nothing any more. An island on which
    // she stands stays open for its last chance; otherwise it is gone.
    void Finish();
    void StopLastChance();  // she leaves, or its time is up
    void Kill();            // it has no place in the schedule any more

    void ForgetTokens() const;  // and the steps that they bought
    void OnRegisterEntity(ECSEntity& manager) override;

private:
    void RunUntil(DateTime end);
    void ShowEnd();
    void CollectFireflies(Later<> done) const;

    Handle<EventGamesLogicComponent> manager_;
    EventGameState state_ = EventGameState::Default;
};
