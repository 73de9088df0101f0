#include "events/firefly_rule.h"
#include "board/board_logic.h"
#include "world/fireflies.h"

static const InEvents<FireflyRule> energized{EventGameType::CatchEnergizedFireflies};

void FireflyRule::Begin() {
    const auto table = GameData<FireflyDataManager>();
    const auto* flock = table ? table->Get(Game().Settings.WindowKey) : nullptr;
    if (!flock) return LogBook::Error("No fireflies for " + Game().Name());
    auto& logic = *Board().BoardLogic();
    if (!logic.GetComponent<FireflyModifier>()) logic.Add<FireflyModifier>();
    const auto changes = logic.GetComponent<FireflyModifier>();
    const bool has_tokens = !Game().Settings.TokenName.empty();
    if (has_tokens) {
        changes->Common = flock->AmountProduction;
        changes->Ad = flock->AmountAd;
    }
    changes->Add({Game().EventType, has_tokens ? ViewType::FireflyEvent : ViewType::FireflyEnergyEvent, flock->Reward,
                  flock->AmountEvent});
}
void FireflyRule::End() {
    if (!BoardService::Current()->FirstBoard()) return;  // it goes, and takes them along
    const auto changes = Board().BoardLogic()->GetComponent<FireflyModifier>();
    if (!changes) return;
    changes->Remove(Game().EventType);
    if (!Game().Settings.TokenName.empty()) changes->Common = changes->Ad = std::nullopt;
}
