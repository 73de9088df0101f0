// Rules of short events, such as shorter building times. Each one changes a value of EventRules (core/event_games.h)
// while its event runs.
#include "events/event_rule.h"

namespace {
using Tables = EventGameDataManager;

template <auto Rule, auto Factor>
class BoostRule : public EventRule {
    void Begin() override {
        if (const auto tables = GameData<Tables>()) Change((*tables).*Factor);
    }
    void End() override { Change(EventRules().*Rule); }

    template <class Value>
    static void Change(Value value) {
        const auto events = EventGamesService::Current();
        events->Rules.*Rule = value;
        events->OnRulesChanged();
    }
};
const InEvents<BoostRule<&EventRules::EnergyTimeCut, &Tables::EnergyIncreaseRefillRateFactor>> strong_tea{
    EventGameType::IncreaseRefillRate};
const InEvents<BoostRule<&EventRules::BuildingTimeCut, &Tables::BuildingDelayModifier>> good_ladder{
    EventGameType::ShortenConstructionTime};
const InEvents<BoostRule<&EventRules::HarvestTimeCut, &Tables::ShortenHarvestTimeFactor>> songs_for_carrots{
    EventGameType::ShortenHarvestTime};
const InEvents<BoostRule<&EventRules::CoinsForCrystal, &Tables::TimersPriceModifier>> clocks_take_coins{
    EventGameType::UseSoftInsteadOfHardInTimers};
}  // namespace
