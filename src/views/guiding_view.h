// A piece that belongs somewhere: while it is in the player's hand all pieces are lit that would take it.
#pragma once
#include "render/piece_board_element_view.h"

class GuidingPieceView : public PieceBoardElementView {
public:
    void OnDragStart(BoardPosition at, Vec2 world) override;
    void OnDragEnd(BoardPosition at, Vec2 world) override;

protected:
    virtual std::vector<Handle<Piece>> FindTargets() const = 0;
    virtual void OnLifted() {}
    virtual void OnRest() {}  // once for each time that it was lifted
    const std::vector<Handle<Piece>>& Targets() const { return targets_; }
    bool IsLifted() const { return lifted_; }
    void ResetViewOnDestroy() override;

private:
    void Light(bool on) const;
    void Rest();
    std::vector<Handle<Piece>> targets_;  // while it is in the hand
    bool lifted_ = false;
};
