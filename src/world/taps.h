// What a tap on a piece does. A piece has one or several taps, of which the one runs whose panel is open, so that a
// second tap closes or takes what the first one opened; else the main one.
//
//     piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(
//         std::vector{Taps::OpenBubble(ViewType::ObstacleBubble), Taps::SpawnRewards()}, 0, Taps::IsReadyToWork));
#pragma once
#include <functional>
#include <vector>
#include "board/lockers.h"
#include "board/piece.h"
#include "pieces/touch_reaction.h"
#include "views/view_type.h"

class UIBoardView;

struct Tap {
    std::function<bool(Piece&)> Make;                                       // whether it did anything
    std::function<bool(Piece&)> IsViewShow = [](Piece&) { return false; };  // its panel is open
};

class PieceTap : public TouchReactionComponent, public ILockerComponent {
public:
    using Condition = std::function<bool(Piece&)>;  // may it be tapped now?
    explicit PieceTap(std::vector<Tap> taps, std::size_t main = 0, Condition condition = {})
        : taps_(std::move(taps)), main_(main), condition_(std::move(condition)) {}

    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }
    bool Touch(BoardPosition position) override;
    void OnRegisterEntity(ECSEntity& piece) override;

protected:
    Handle<Piece> piece_;

private:
    std::vector<Tap> taps_;
    std::size_t main_;
    Condition condition_;
};

// Takes what its store holds; until that is ready the piece is like others that a tap does nothing to.
class StoreTap : public PieceTap {
public:
    StoreTap();
    bool IsIdle() const override;
};

namespace Taps {
void OpenOrClose(UIBoardView& bubble);  // a hasty second tap leaves it open

Tap OpenBubble(ViewType view);  // or closes it
Tap SpawnRewards();             // takes what its store holds, once that is ready
Tap Building();                 // begins it, or offers to end it

// A question above the piece, whose answer closes it; or takes it back.
void Ask(Piece& piece, const std::string& text, const std::string& button, Later<Piece&> onClick);
void Say(Piece& piece, const std::string& text);  // why it does nothing yet

// Not while a step of work takes its time: that can be ended for a price.
bool IsReadyToWork(Piece& piece);
}  // namespace Taps
