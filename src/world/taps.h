// PieceTap: the reaction of a piece to taps. A piece has one or more `Tap` actions. If the panel of one of them is
// open, a tap runs that action, which closes the panel or takes the rewards that it shows. Otherwise, a tap runs the
// main action.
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
    std::function<bool(Piece&)> Make;                                       // True if the tap had an effect.
    std::function<bool(Piece&)> IsViewShow = [](Piece&) { return false; };  // True if the action's panel is open.
};

class PieceTap : public TouchReactionComponent, public ILockerComponent {
public:
    using Condition = std::function<bool(Piece&)>;  // Returns false if no action may run now.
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

// Takes the rewards from the piece's store. Until they are ready, taps have no effect.
class RewardsTap : public PieceTap {
public:
    RewardsTap();
    bool IsIdle() const override;
};

namespace Taps {
// Does nothing while the bubble is opening, so that a double tap doesn't close it.
void OpenOrClose(UIBoardView& bubble);

Tap OpenBubble(ViewType view);  // Opens the bubble, or closes an open one.
Tap SpawnRewards();             // Takes the rewards from the piece's store. If they aren't ready, shows an error.
Tap Building();                 // Asks for a builder, or offers to finish the building now.

// Shows a question with one button in a bubble above the piece, or closes the bubble if it is open. `onClick` is called
// after a click on the button.
void Ask(Piece& piece, const std::string& text, const std::string& button, Later<Piece&> onClick);
void Say(Piece& piece, const std::string& text);  // Shows a text that explains why the piece can't be used yet.

// Returns false while a step of work is running. If the step is a long one, also offers to finish it now for a price.
bool IsReadyToWork(Piece& piece);
}  // namespace Taps
