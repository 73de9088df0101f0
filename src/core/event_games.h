// Events: what is played for a few days, on the main island or on islands of its own. Until they are installed none
// runs.
#pragma once
#include "core/service.h"

enum class EventGameType { UnicornIsland = 5, FluffyIsland = 9, PhoenixIsland = 14 };  // saved and scheduled by number

class IEventGames : public Object {
public:
    virtual bool IsInProgress(EventGameType type) const = 0;  // on the island that is played
};
class EventGamesService : public QvService<IEventGames> {
public:
    static bool IsInProgress(EventGameType type) {
        const auto events = Current();
        return events && events->IsInProgress(type);
    }
};
