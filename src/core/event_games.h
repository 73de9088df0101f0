// Events: what is played for a few days, on the main island or on islands of its own. Until they are installed none
// runs.
#pragma once
#include "core/service.h"

enum class EventGameType {  // saved and scheduled by number
    GnomeRush,
    IncreaseRefillRate,
    CatchEnergizedFireflies,
    ShortenConstructionTime,
    UseSoftInsteadOfHardInTimers,
    UnicornIsland,
    ChestRush,
    SeasonalSpring,
    OrderRush,
    FluffyIsland,
    GnomeRush4,
    ChestRush4,
    SeasonalSummer,
    ShortenHarvestTime,
    PhoenixIsland,
    MagicWorkshop,
};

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
