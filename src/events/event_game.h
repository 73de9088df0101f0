// One occurrence of an event. Its state changes by itself as time passes, or when the player closes the event's window:
//
//     rush, workshop:  Preview - InProgress - Complete - Finished
//     island:          Preview - InProgress - TargetAccomplished - Complete - LastChance
//     short event:     Preview - InProgress - Finished
//     season:          InProgress - Complete - Finished
//
// EventGamesLogicComponent (event_manager.h) owns all events, raises a signal when one changes, and saves them.
#pragma once
#include "core/timer.h"
#include "events/event_definitions.h"
#include "events/event_schedule.h"
#include "pieces/event_settings.h"

class EventGamesLogicComponent;

enum class EventGameState {  // Saves use these numbers.
    Default,                 // Not begun yet.
    Start,                   // Only in old saves.
    Preview,                 // Announced. A short event begins when the player closes its window.
    InProgress,
    TargetAccomplished,  // Islands only: all stages are reached, but the time isn't up yet.
    Complete,            // The time is up. Gifts can still be collected.
    Buy,                 // Like Complete, but the player has bought the next stage.
    Finished,
    LastChance,  // Islands only: the event is over, but a player who is on its island may stay for another day.
};

class EventGame : public Component<EventGame, ECSEntity> {
public:
    EventGame(int id, EventGameType type) : Id(id), EventType(type), Settings(EventSettings::Of(type)) {}
    const int Id;  // The event's id in the schedule.
    const EventGameType EventType;
    const EventSettings& Settings;

    DateTime StartTime, IntroTime, EndTime;  // As scheduled. Until IntroTime the event is only announced.
    DateTime PlayerStartTime;                // When the event began for this player.
    // Used only while IsAhead() is true. The event then stays for `SecondsHad` seconds after AheadSince, see IsKept()
    // in event_manager.cpp.
    DateTime AheadSince;
    std::int64_t SecondsHad = 0;
    std::vector<EventGameStepDef> Steps;
    bool IsShowed = false;   // True once the player has seen the event's window.
    int ShowedProgress = 0;  // Length of the window's progress line when last shown. The line grows from this length.

    Handle<TimerComponent> TimeController;  // Runs until the end of the current state.
    Handle<TimerComponent> LastChance;      // Islands only: runs while the player may still stay on the island.

    EventGameState State() const { return state_; }
    void NextState();
    // Changes the state, and starts its timer and its rule. Call with the current state to start them again, as after
    // loading.
    void SetState(EventGameState state);
    void ForceSetState(EventGameState state);  // Changes only the state, and raises OnStateChanged.

    int Step() const;             // Number of stages reached.
    int Price() const;            // Tokens needed for the next stage.
    bool IsLastStep() const;      // True if only one stage is left.
    bool IsCompleteStep() const;  // True if all stages are reached.
    // True if the event can be removed: it is over, and the player isn't on its island any more.
    bool IsEnd() const;
    // True if the event has begun, but its start is in the future: the device's date was wrong then, or is wrong now.
    bool IsAhead() const;
    std::string Name() const;  // For example "GnomeRush".
    std::string AnalyticKey() const;

    void Schedule(const GameEventServerConfig& entry);  // Copies the times from the schedule.

    // Ends the event and removes its tokens. Call after the player has collected the gifts. A player who is on the
    // event's island and has earned something there may stay until LastChance completes.
    void Finish();
    // Ends the player's stay on the island. Called when the player leaves it, or when the time is up.
    void StopLastChance();
    // Ends an event early, because the schedule has changed. The player gets all gifts that they have earned.
    void Kill();

    void ForgetTokens() const;  // Removes the event's tokens, and sets the number of reached stages to 0.
    void OnRegisterEntity(ECSEntity& manager) override;

private:
    void RunUntil(DateTime end);
    void ShowEnd();
    void CollectFireflies(Later<> done) const;

    Handle<EventGamesLogicComponent> manager_;
    EventGameState state_ = EventGameState::Default;
};
