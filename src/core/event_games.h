// Events: what is played for a few days, on the main island or on islands of its own. Until they are installed none
// runs.
#pragma once
#include "core/currency_pair.h"
#include "core/service.h"
#include "engine/base/signal.h"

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
// None: there is no such event.
std::optional<EventGameType> EventNamed(std::string_view name);  // "gnomerush", too
std::optional<EventGameType> EventNumbered(std::int64_t number);

// What events that run change about the rules. Plain values: whoever needs them at every tap or tick reads them anew.
struct EventRules {
    float EnergySooner = 0, BuildingSooner = 0, HarvestSooner = 0;  // 0.25: in a quarter less time
    int CoinsForCrystal = 0;  // to hurry work costs coins, so many in place of each crystal; 0: crystals

    static int Sooner(int seconds, float part);  // in whole fives, as players read it
    friend bool operator==(const EventRules&, const EventRules&) = default;
};

class IEventGames : public Object {
public:
    virtual bool IsInProgress(EventGameType type) const = 0;             // on the island that is played
    virtual const CurrencyPair* RewardForBuilding(int piece) const = 0;  // finished now; none: nothing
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
