#include "events/firefly_rule.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "world/sky/fireflies.h"

static const InEvents<FireflyRule> energized{EventGameType::CatchEnergizedFireflies};

static FireflyModifier& Changes(BoardLogicComponent& logic) {
    if (!logic.GetComponent<FireflyModifier>()) logic.Add<FireflyModifier>();
    return *logic.GetComponent<FireflyModifier>();
}

void FireflyRule::SendNone() {
    auto& changes = Changes(*FirstBoard()->BoardLogic());
    changes.Common = changes.Ad = AmountRange{};
}
void FireflyRule::Begin() {
    const auto table = GameData<FireflyDataManager>();
    const auto* flock = table ? table->Get(Game().Settings.WindowKey) : nullptr;
    if (!flock) return LogBook::Error("No fireflies are defined for the event " + Game().Name());
    auto& changes = Changes(*Board().BoardLogic());
    const bool has_tokens = !Game().Settings.TokenName.empty();
    if (has_tokens) {
        changes.Common = flock->AmountProduction;
        changes.Ad = flock->AmountAd;
    }
    changes.Add({Game().EventType, has_tokens ? ViewType::FireflyEvent : ViewType::FireflyEnergyEvent, flock->Reward,
                 flock->AmountEvent});
}
void FireflyRule::End() {
    auto& changes = Changes(*Board().BoardLogic());
    changes.Remove(Game().EventType);
    if (!Game().Settings.TokenName.empty()) changes.Common = changes.Ad = std::nullopt;
}
