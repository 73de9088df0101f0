// Base class for what an event changes in the game, such as shorter timers, or tokens for opened chests. A rule is
// active while its event is in progress and the player is on the event's island; for most events, that is the main
// island. End() must undo all changes of Begin(). A complete example:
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
    // Creates the rule for events of this type. Several types may share a rule, see EventSettings::Like. Null if there
    // is none.
    static std::shared_ptr<EventRule> Of(EventGameType type);

    // Removes the event's data from the save. Called when the event's island is loaded while the event isn't in
    // progress: if an event ends while the player is elsewhere, End() isn't called.
    virtual void ClearSave(EventGameType /*ended*/) {}

    void OnRegisterEntity(ECSEntity& game) override;
    // Calls End() and removes the rule. Not called when the whole board is unloaded.
    void TakeOff();

    bool IsNew = false;  // True if the event begins now. False if it continues after loading.

    const CurrencyPair* RewardOf(int piece) const;  // Reward of the event for this piece. Null if there is none.
    std::vector<int> RewardedPieces() const;
    // Puts a firefly above this cell. The player taps it to get the gift. `delay`: in seconds.
    void LeaveFirefly(const CurrencyPair& gift, BoardPosition at, ViewType view = ViewType::FireflyEvent,
                      double delay = 0) const;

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
