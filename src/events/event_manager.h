// The events of the player: begins those of the schedule when their time has come, lets them run and forgets them.
// One of each group runs at a time, from the level on that brings events, and each begins while she is at home. What
// runs stands in the save (event_save.h) and goes on with the next board.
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
    static Handle<EventGamesLogicComponent> Current();  // none until the board is built

    // Those that have begun and are not over, the earliest first.
    std::vector<Handle<EventGame>> EventGames() const;
    enum class On { AnyIsland, ThisIsland };
    Handle<EventGame> Active(EventGameType type, On where = On::AnyIsland) const;
    Handle<EventGame> Active(EventGroup group, On where = On::AnyIsland) const;
    bool IsAnyActiveOn(std::string_view field) const;

    // The buttons, panels and windows of events live by these.
    Signal<EventGame&> OnStateChanged;
    Signal<EventGame&> OnStart;            // it runs until the end of its TimeController
    Signal<EventGame&> OnStop;             // its time is up
    Signal<EventGame&> OnKill;             // it was taken out of the schedule, and is gone
    Signal<EventGame&> OnLastChanceStart;  // its LastChance runs, or is over at once

    void Check();  // begins what is due; does so by itself, too
    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }  // locked: none begins

    const std::vector<EndedEventGameDef>& Ended() const { return ended_; }  // of late

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void Restore();
    void Follow();  // the schedule
    void Begin(const GameEventServerConfig& entry, EventGameType type);
    std::shared_ptr<EventGame> Build(int id, EventGameType type) const;
    void MakeWay(EventGameType type) const;
    bool MayBegin(EventGameType type) const;
    void ClearSaves() const;                              // of events that ended while she was elsewhere
    void Remember(const EventGame& event, DateTime end);  // that it is over

    std::vector<EndedEventGameDef> ended_;
};
