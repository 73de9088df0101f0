// Short events: a rule of the main island is bent in the player's favour.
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
const InEvents<BoostRule<&EventRules::EnergySooner, &Tables::EnergyIncreaseRefillRateFactor>> strong_tea{
    EventGameType::IncreaseRefillRate};
const InEvents<BoostRule<&EventRules::BuildingSooner, &Tables::BuildingDelayModifier>> good_ladder{
    EventGameType::ShortenConstructionTime};
const InEvents<BoostRule<&EventRules::HarvestSooner, &Tables::ShortenHarvestTimeFactor>> songs_for_carrots{
    EventGameType::ShortenHarvestTime};
const InEvents<BoostRule<&EventRules::CoinsForCrystal, &Tables::TimersPriceModifier>> clocks_take_coins{
    EventGameType::UseSoftInsteadOfHardInTimers};
}  // namespace
