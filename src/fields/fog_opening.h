// A fog lifts: in one board step it leaves, what lay under it stands there, and all that a path leads to now opens.
// What the player sees takes a second and a half: light under the fog, the fog rolls off from its open edge, what it
// hid springs up, daylight.
#pragma once
#include "board/board_actions.h"
#include "merge/group_actions.h"
#include "render/board_animation.h"

class FogObserver;
class FogPieceView;

class CollapseFogToAction : public IBoardAction {
public:
    explicit CollapseFogToAction(std::shared_ptr<FogObserver> fog) : fog_(std::move(fog)) {}
    bool PerformAction(BoardController& board) override;

private:
    static void OpenGround(BoardController& board, const std::vector<BoardPosition>& cells,
                           CreateGroupPieces::Group& created);
    std::shared_ptr<FogObserver> fog_;
    std::vector<BoardPosition> cells_;
};

class CollapseFogToAnimation : public BoardAnimation {
public:
    explicit CollapseFogToAnimation(Handle<FogPieceView> fog) : fog_(std::move(fog)) {}
    void Animate(BoardRenderer& context) override;

private:
    Handle<FogPieceView> fog_;
};
