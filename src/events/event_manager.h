// Manages the player's events: begins them as scheduled, and removes them when they are over. Events begin only while
// the player is on the main island, and not before the level StartLevelEventGame. Only one event of each group runs at
// a time. Running events are saved (event_save.h) and continue when the board is loaded again.
//
//     if (const auto events = EventGamesLogicComponent::Current())
//         if (const auto rush = events->Active(EventGroup::Middle)) ...
#pragma once
#include "board/lockers.h"
#include "events/event_game.h"
#include "events/event_save.h"
#include "events/event_schedule.h"

class EventGamesLogicComponent : public Component<EventGamesLogicComponent, ECSEntity>, public ILockerComponent {
public:
    static Handle<EventGamesLogicComponent> Current();  // Null until the board is built.

    // Events that have begun and aren't over, sorted by start time.
    std::vector<Handle<EventGame>> EventGames() const;
    enum class On { AnyIsland, ThisIsland };
    Handle<EventGame> Active(EventGameType type, On where = On::AnyIsland) const;
    Handle<EventGame> Active(EventGroup group, On where = On::AnyIsland) const;
    bool IsAnyActiveOn(std::string_view field) const;

    Signal<EventGame&> OnStateChanged;
    Signal<EventGame&> OnStart;  // The event runs now, until its TimeController completes.
    Signal<EventGame&> OnStop;   // The time of the event is up.
    Signal<EventGame&> OnKill;   // The event was ended early, see EventGame::Kill().
    // Raised when the event of the played island is over. The player may stay on the island until LastChance completes,
    // or must leave at once if LastChance isn't running.
    Signal<EventGame&> OnLastChanceStart;

    void Check();  // Begins events that are due. Also called by a timer.
    // No event begins while this locker is locked.
    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }

    // Events that ended recently. No season begins within half an hour after another one has ended.
    const std::vector<EndedEventGameDef>& Ended() const { return ended_; }

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void Restore();
    void ApplySchedule();
    void Begin(const GameEventServerConfig& entry, EventGameType type);
    std::shared_ptr<EventGame> Build(int id, EventGameType type) const;
    void MakeWay(EventGameType type) const;
    bool MayBegin(EventGameType type) const;
    void ClearSaves() const;  // Removes saved data of events that ended while the player was on another island.
    void Remember(const EventGame& event, DateTime end);  // Adds the event to Ended().

    std::vector<EndedEventGameDef> ended_;
};
