#include "events/event_rule.h"
#include <map>
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "world/sky/fireflies.h"

static std::map<EventGameType, EventRule::Make>& Makers() {
    static std::map<EventGameType, EventRule::Make> makers;
    return makers;
}
void EventRule::Offer(EventGameType type, Make make) { Makers()[type] = make; }
std::shared_ptr<EventRule> EventRule::Of(EventGameType type) {
    const auto found = Makers().find(EventSettings::Of(type).Like);
    return found == Makers().end() ? nullptr : found->second();
}

void EventRule::OnRegisterEntity(ECSEntity& game) {
    game_ = dynamic_cast<EventGame*>(&game);
    Begin();
}
void EventRule::TakeOff() {
    End();
    game_->UnRegisterComponent(*this);
    Retire();  // Ends the rule's callbacks now, not only at the end of the frame.
}

const CurrencyPair* EventRule::RewardOf(int piece) const {
    const auto tables = GameData<EventGameDataManager>();
    return tables ? tables->RewardOf(game_->EventType, piece) : nullptr;
}
std::vector<int> EventRule::RewardedPieces() const {
    const auto tables = GameData<EventGameDataManager>();
    return tables ? tables->RewardedPieces(game_->EventType) : std::vector<int>();
}
void EventRule::LeaveFirefly(const CurrencyPair& gift, BoardPosition at, ViewType view, double delay) const {
    const Vec2 above = Board().BoardDef()->GetPiecePosition(at.X, at.Y).Flat() + Vec2{0, 1};
    if (const auto fireflies = Board().BoardLogic()->GetComponent<FireflyLogicComponent>())
        fireflies->CreateStatic(above, gift, view, delay);
}
BoardController& EventRule::Board() const { return *FirstBoard(); }
