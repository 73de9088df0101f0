// What an event changes about its own island, or at home. It hangs on its event while that is in progress there, and
// whatever it changed is as before once it is taken off. All of it:
//
//     class GoodLadderRule : public EventRule {
//         void Begin() override { ... }
//         void End() override { ... }
//     };
//     const InEvents<GoodLadderRule> ladder{EventGameType::ShortenConstructionTime};
#pragma once
#include <initializer_list>
#include "board/board_controller.h"
#include "events/event_game.h"
#include "views/view_type.h"

class EventRule : public Component<EventRule, ECSEntity> {
public:
    using Make = std::shared_ptr<EventRule> (*)();
    static void Offer(EventGameType type, Make make);
    static std::shared_ptr<EventRule> Of(EventGameType type);  // or of what it is like; none: it has its own way

    // She is back on the island of an event that isn't in progress. Where it ended while she was elsewhere, End was
    // never called: what it keeps in the save goes here.
    virtual void ClearSave(EventGameType /*ended*/) {}

    void OnRegisterEntity(ECSEntity& game) override;
    void TakeOff();  // as its event leaves that state. Where the whole board goes nothing ends

    bool IsNew = false;  // it begins now; otherwise it goes on after a pause

    const CurrencyPair* RewardOf(int piece) const;  // in the table of the event; none: nothing
    std::vector<int> Rewarded() const;
    void LeaveFirefly(const CurrencyPair& gift, BoardPosition at, ViewType view = ViewType::FireflyEvent,
                      double delay = 0) const;  // above that cell, until the player taps it

protected:
    virtual void Begin() = 0;
    virtual void End() = 0;

    EventGame& Game() const { return *game_; }
    BoardController& Board() const;

private:
    Handle<EventGame> game_;
};

template <class Rule>
struct InEvents {
    InEvents(std::initializer_list<EventGameType> types) {
        for (const auto type : types) EventRule::Offer(type, [] { return std::shared_ptr<EventRule>(New<Rule>()); });
    }
};
