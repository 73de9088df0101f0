// Clears a fog. In one board step, the fog is removed, the pieces under it are added, and ground that the player can
// now reach is unlocked. The animation takes 1.5 seconds: the fog rolls away from its open edge, and the pieces appear.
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
