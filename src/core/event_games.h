// Events run for a few days, on the main island or on an island of their own. Until a manager is installed, no event
// runs.
#pragma once
#include "core/currency_pair.h"
#include "core/service.h"
#include "engine/base/signal.h"

enum class EventGameType {  // Saves and schedules use these numbers.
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
// Empty if there is no such event. `name` may be in upper or lower case.
std::optional<EventGameType> EventNamed(std::string_view name);
std::optional<EventGameType> EventNumbered(std::int64_t number);

// How running events change the game's rules. Don't keep copies of these values: they change when an event begins or
// ends.
struct EventRules {
    // The fractions by which events shorten times: 0.25 means a quarter less time.
    float EnergyTimeCut = 0, BuildingTimeCut = 0, HarvestTimeCut = 0;
    // If not 0, the player can pay with coins instead of crystals to finish work at once. The value is the number of
    // coins for one crystal. Players who have too few coins pay crystals.
    int CoinsForCrystal = 0;

    // Returns `seconds`, shortened by the fraction `part` and rounded down to a multiple of 5, which looks better in
    // timers.
    static int ShortenTime(int seconds, float part);
    friend bool operator==(const EventRules&, const EventRules&) = default;
};

class IEventGames : public Object {
public:
    virtual bool IsInProgress(EventGameType type) const = 0;  // True if the event runs on the current island.
    // The reward that an event pays for finishing a building of this type now. Null if there is none.
    virtual const CurrencyPair* RewardForBuilding(int piece) const = 0;
    EventRules Rules;
    Signal<> OnRulesChanged;
};
class EventGamesService : public QvService<IEventGames> {
public:
    static bool IsInProgress(EventGameType type) {
        const auto events = Current();
        return events && events->IsInProgress(type);
    }
    static const EventRules& Rules() {
        static const EventRules usual;
        const auto events = Current();
        return events ? events->Rules : usual;
    }
};
